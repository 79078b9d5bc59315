// What people write to each other, in ten scripts. Each text can be the name of a file, too.
#pragma once

struct Greeting {
  const char* language;
  const char* text;  // in the order of a sorted list
  const char* word;  // of the text, as somebody else may write it
  int characters;    // of the text, as a person counts them
};

inline constexpr Greeting greetings[] = {
    {"Emoji", "👍🏽 👩‍👩‍👧 e\u0301té", "ÉTÉ", 7},
    {"French", "Ça va Zoé", "ZOÉ", 9},
    {"Polish", "Zażółć gęślą jaźń", "GĘŚLĄ", 17},
    {"Greek", "Καλημέρα Άννα", "ΆΝΝΑ", 13},
    {"Russian", "Привет Жёня", "ЖЁНЯ", 11},
    {"Hebrew", "שלום דנה", "דנה", 8},
    {"Arabic", "مرحبا يا ليلى", "ليلى", 13},
    {"Hindi", "नमस्ते सीता जी", "सीता", 9},
    {"Japanese", "請求書を送ります", "請求書", 8},
    {"Chinese", "请查收发票", "发票", 5},
};
