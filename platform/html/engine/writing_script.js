// Runs beside page_script.js, in the page that a person writes in: what comes from other programs is
// cleaned there, text is dragged from one place to another, and typed addresses become links.
(() => {
  'use strict';
  if (globalThis.quorvantaWriting) return;
  const isWritten = () => document.designMode === 'on';

  // ---- Text of other programs -----------------------------------------------------------------
  // What a person sees of a text there. Their sheets say much more, for printers and for their own
  // use, and the engine would make something else of it: of a line's height in percent a pixel.
  const seenStyles = new Set(['background-color', 'border-collapse', 'border-spacing', 'color',
    'direction', 'float', 'font-family', 'font-size', 'font-style', 'font-weight', 'height',
    'list-style-type', 'margin-bottom', 'margin-left', 'margin-right', 'margin-top', 'max-width',
    'text-align', 'text-decoration-line', 'text-indent', 'vertical-align', 'white-space', 'width',
    ...['top', 'right', 'bottom', 'left'].flatMap((side) => [`padding-${side}`,
      `border-${side}-width`, `border-${side}-style`, `border-${side}-color`])]);
  const seenAttributes = new Set(['align', 'alt', 'bgcolor', 'border', 'cellpadding', 'cellspacing',
    'cite', 'color', 'colspan', 'dir', 'face', 'height', 'href', 'lang', 'rowspan', 'size', 'span',
    'src', 'start', 'style', 'title', 'type', 'valign', 'value', 'width']);
  const unseen = 'script, style, title, meta, link, base, template, noscript, object, embed, iframe';
  const saysNothing = new Set(['', 'auto', 'inherit', 'initial', 'none', 'start', 'transparent',
    'unset', 'currentcolor']);
  const blocks = new Set(['BLOCKQUOTE', 'BODY', 'CENTER', 'COL', 'COLGROUP', 'DD', 'DIV', 'DL', 'DT', 'H1',
    'H2', 'H3', 'H4', 'H5', 'H6', 'HR', 'LI', 'OL', 'P', 'TABLE', 'TBODY', 'TD', 'TFOOT', 'TH', 'THEAD',
    'TR', 'UL']);
  const hasMeaningAsNone = /^(border-.*-style|text-decoration-line|list-style-type)$/;

  const weightOf = (selector) => {
    const count = (pattern) => (selector.match(pattern) ?? []).length;
    return 10000 * count(/#/g) + 100 * count(/[.:[]/g) + count(/(^|[\s>+~])[a-z]/gi);
  };
  const rulesOf = (page) => {
    const rules = [];
    const collect = (list) => {
      for (const rule of list) {
        if (rule instanceof CSSMediaRule && matchMedia(rule.conditionText).matches)
          collect(rule.cssRules);
        if (!(rule instanceof CSSStyleRule)) continue;
        for (const selector of rule.selectorText.split(','))
          rules.push({selector, style: rule.style, weight: weightOf(selector)});
      }
    };
    for (const element of page.querySelectorAll('style')) {
      const sheet = new CSSStyleSheet();
      sheet.replaceSync(element.textContent);
      collect(sheet.cssRules);
    }
    return rules.sort((one, other) => one.weight - other.weight);
  };
  // Sheets don't come along, so that each element says itself how it looks.
  const applySheets = (page) => {
    const looks = new Map();
    for (const {selector, style} of rulesOf(page))
      for (const element of page.body.querySelectorAll(selector))
        looks.set(element, [...looks.get(element) ?? [], style.cssText]);
    for (const [element, texts] of looks)
      element.setAttribute('style', [...texts, element.getAttribute('style') ?? ''].join(';'));
  };
  const cleanStyle = (element) => {
    const told = element.style, seen = [];
    // Office programs name only the space below a paragraph.
    if (element.tagName === 'P' && told.marginBottom && !told.marginTop) told.marginTop = '0px';
    for (const name of told) {
      const value = told.getPropertyValue(name);
      if (seenStyles.has(name) && (!saysNothing.has(value) ||
                                   (value === 'none' && hasMeaningAsNone.test(name))))
        seen.push([name, value]);
    }
    element.removeAttribute('style');
    for (const [name, value] of seen)
      if (name !== 'white-space' || value.startsWith('pre')) element.style.setProperty(name, value);
  };
  const clean = (element) => {
    if (element.style?.display === 'none') return element.remove();
    for (const child of [...element.children]) clean(child);
    // Elements of their own, as <o:p>.
    if (element instanceof HTMLUnknownElement) return element.replaceWith(...element.childNodes);
    if (element.hasAttribute('style')) cleanStyle(element);
    for (const {name} of [...element.attributes])
      if (!seenAttributes.has(name)) element.removeAttribute(name);
    if (/^(SPAN|FONT)$/.test(element.tagName) && element.attributes.length === 0)
      element.replaceWith(...element.childNodes);
  };
  // Line ends of the source are blanks, and between blocks nothing at all.
  const cleanText = (root) => {
    const gone = [], isBlock = (node) => !node || blocks.has(node.nodeName);
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_COMMENT);
    while (walker.nextNode()) {
      const node = walker.currentNode;
      if (node.nodeType === Node.COMMENT_NODE) {
        gone.push(node);
      } else if (!node.parentElement.closest('pre, [style*="white-space"]')) {
        let text = node.data.replace(/[ \t\r\n]+/g, ' ');
        if (isBlock(node.parentNode) && isBlock(node.previousSibling)) text = text.replace(/^ /, '');
        if (isBlock(node.parentNode) && isBlock(node.nextSibling)) text = text.replace(/ $/, '');
        node.data = text;
        if (!text) gone.push(node);
      }
    }
    for (const node of gone) node.remove();
  };
  // Some programs hand over the whole page and mark what was copied of it.
  const cutToCopied = (page) => {
    const walker = document.createTreeWalker(page, NodeFilter.SHOW_COMMENT);
    const marks = {};
    while (walker.nextNode()) marks[walker.currentNode.data.trim()] ??= walker.currentNode;
    if (!marks.StartFragment || !marks.EndFragment) return;
    for (const [from, to] of [[null, marks.StartFragment], [marks.EndFragment, null]]) {
      const range = page.createRange();
      range.selectNodeContents(page.body);
      if (from) range.setStartAfter(from);
      if (to) range.setEndBefore(to);
      range.deleteContents();
    }
  };
  // A common office program names its sizes one step too small.
  const officeSizes = {'xx-small': '8pt', 'x-small': '10pt', 'small': '12pt', 'medium': '14pt',
    'large': '18pt', 'x-large': '24pt', 'xx-large': '36pt'};
  const correctSizes = (page) => {
    const program = page.querySelector('meta[name=generator i]')?.content ?? '';
    if (!/^(Libre|Open)Office/.test(program)) return;
    for (const element of page.querySelectorAll('[style]'))
      element.style.fontSize = officeSizes[element.style.fontSize] ?? element.style.fontSize;
  };
  // There the person's next words would stand: in a table's last cell, on the ground of copied code.
  const isColoured = (element) =>
      !/^(|white|rgb\(255, 255, 255\))$/.test(element.style.backgroundColor);
  const endsInFrame = (root) => {
    for (let last = root.lastElementChild; last && !last.nextSibling; last = last.lastElementChild)
      if (last.tagName === 'TABLE' || (blocks.has(last.tagName) && isColoured(last))) return true;
    return false;
  };
  // The letter has the file of its own picture already.
  const takeOwnPictures = (page) => {
    const folder = new URL('.', document.baseURI).href;
    for (const image of page.querySelectorAll('img[data-quorvanta-source]'))
      if (image.dataset.quorvantaSource.startsWith(folder)) image.src = image.dataset.quorvantaSource;
  };
  // Office programs name files of their own, which go with them.
  const takeOfficePictures = (page) => {
    for (const image of page.querySelectorAll('img[src^="file:" i]')) {
      const question = JSON.stringify(['office', '', image.getAttribute('src')]);
      image.setAttribute('src', prompt('%SECRET%' + question) || 'about:blank');
    }
  };
  const cleaned = (html) => {
    const page = new DOMParser().parseFromString(html, 'text/html');
    cutToCopied(page);
    applySheets(page);
    correctSizes(page);
    takeOfficePictures(page);
    takeOwnPictures(page);
    for (const element of page.querySelectorAll(unseen)) element.remove();
    for (const element of [...page.body.children]) clean(element);
    cleanText(page.body);
    const end = endsInFrame(page.body) ? '<div><br></div>' : '';
    return page.body.innerHTML.trim() + end;
  };
  addEventListener('paste', (event) => {
    const html = isWritten() ? event.clipboardData.getData('text/html') : '';
    const text = html && cleaned(html);
    if (!text) return;
    event.preventDefault();
    document.execCommand('insertHTML', false, text);
  });

  // ---- Pictures -------------------------------------------------------------------------------
  // Many mail programs know the older kinds only.
  const newerKinds = /^data:image\/(avif|svg\+xml|webp)[;,]/i;
  const longestSide = 4096;
  document.addEventListener('load', ({target: image}) => {
    if (!isWritten() || image.tagName !== 'IMG' || !newerKinds.test(image.src)) return;
    const width = Math.max(image.naturalWidth, image.clientWidth);
    const height = Math.max(image.naturalHeight, image.clientHeight);
    const copy = document.createElement('canvas');
    const factor = Math.min(1, longestSide / Math.max(width, height));
    [copy.width, copy.height] = [width * factor, height * factor];
    copy.getContext('2d').drawImage(image, 0, 0, copy.width, copy.height);
    image.src = copy.toDataURL();
  }, true);

  // ---- Dragged text ---------------------------------------------------------------------------
  // Not by the host: the text stays where it is until the button is let go, and the caret shows where
  // it will stand.
  let dragged = null;
  let wasDragged = false;  // in the last step, which is two for the engine
  const choose = (range) => {
    const selection = getSelection();
    selection.removeAllRanges();
    selection.addRange(range);
  };
  const isInside = (place) => dragged.isPointInRange(place.startContainer, place.startOffset);
  // With the look that it has from the elements around it.
  const htmlOf = (range) => {
    let content = range.cloneContents();
    const start = range.commonAncestorContainer;
    for (let around = start.nodeType === Node.TEXT_NODE ? start.parentElement : start;
         /^(A|B|EM|FONT|I|S|SPAN|STRONG|U)$/.test(around.tagName); around = around.parentElement) {
      const copy = around.cloneNode(false);
      copy.append(content);
      content = copy;
    }
    const holder = document.createElement('div');
    holder.append(content);
    return holder.innerHTML;
  };
  addEventListener('dragstart', (event) => {
    if (!isWritten()) return;
    event.preventDefault();
    const selection = getSelection();
    if (!selection.rangeCount) return;
    dragged = selection.getRangeAt(0).cloneRange();
    if (event.target.tagName === 'IMG') dragged.selectNode(event.target);
    if (dragged.collapsed) dragged = null;
  }, true);
  addEventListener('mousemove', (event) => {
    const place = dragged && document.caretRangeFromPoint(event.clientX, event.clientY);
    if (place) choose(isInside(place) ? dragged : place);
  }, true);
  addEventListener('mouseup', (event) => {
    const range = dragged;
    const place = range && document.caretRangeFromPoint(event.clientX, event.clientY);
    if (!range || !place || isInside(place)) return void (dragged = null);
    dragged = null;
    event.preventDefault();
    choose(place);
    document.execCommand('insertHTML', false, htmlOf(range));
    if (event.ctrlKey) return;
    const end = getSelection().getRangeAt(0).cloneRange();
    choose(range);
    document.execCommand('delete');
    choose(end);
    wasDragged = true;
  }, true);
  addEventListener('keydown', (event) => {
    if (!dragged || event.key !== 'Escape') return;
    event.preventDefault();
    choose(dragged);
    dragged = null;
  }, true);
  document.addEventListener('input', (event) => {
    const isSecondHalf = wasDragged && event.inputType === 'historyUndo';
    wasDragged = false;
    if (isSecondHalf) document.execCommand('undo');
  });

  // ---- Typed addresses ------------------------------------------------------------------------
  // Without the sentence's own signs behind them; brackets belong to them in pairs.
  const web = String.raw`(?:(?:https?|ftp):\/\/|www\.|ftp\.)` +
      String.raw`(?:\([^\s()<>"]*\)|[^\s()<>"])*(?:\([^\s()<>"]*\)|[^\s()<>"'.,;:!?\]}])`;
  const mail = String.raw`[\p{L}\p{N}._%+-]+@[\p{L}\p{N}-]+(?:\.[\p{L}\p{N}-]+)+`;
  const addresses = new RegExp(`(?<![\\p{L}\\p{N}/@._%+-])(?:${web}|${mail})`, 'giu');
  const targetOf = (address) => {
    if (/^(https?|ftp):/i.test(address)) return address;
    if (/^www\./i.test(address)) return 'http://' + address;
    return (/^ftp\.[^@]*$/i.test(address) ? 'ftp://' : 'mailto:') + address;
  };
  const linkAddresses = (root) => {
    root.normalize();
    const texts = [];
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    while (walker.nextNode())
      if (!walker.currentNode.parentElement.closest('a, head, script, style, textarea'))
        texts.push(walker.currentNode);
    for (const text of texts) {
      const pieces = [];
      let end = 0;
      for (const {0: address, index} of text.data.matchAll(addresses)) {
        const link = document.createElement('a');
        link.href = targetOf(address);
        link.textContent = address;
        pieces.push(text.data.slice(end, index), link);
        end = index + address.length;
      }
      if (end) text.replaceWith(...pieces, text.data.slice(end));
    }
  };

  globalThis.quorvantaWriting = {linkAddresses};
})();
