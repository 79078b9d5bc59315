// The provider whose subscribers this build of the suite serves.
#pragma once

namespace provider {

inline constexpr char mailHost[] = "mail.quorvanta.example";
inline constexpr char newsHost[] = "news.quorvanta.example";
inline constexpr char webSpaceHost[] = "ftp.home.quorvanta.example";
inline constexpr char homePagePrefix[] = "http://home.quorvanta.example/~";
inline constexpr char supportSite[] = "http://support.quorvanta.example/";
inline constexpr char searchPage[] = "http://start.quorvanta.example/AL/Search";
inline constexpr char startPage[] = "http://start.quorvanta.example/";
inline constexpr char sidePanelPage[] = "http://start.quorvanta.example/AL/Outrider";
// At the end of the signature that new mail gets.
inline constexpr char slogan[] = "a friendly way onto the Internet";

}  // namespace provider
