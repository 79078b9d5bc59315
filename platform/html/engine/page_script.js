// Runs in every frame of every page, in a world of its own that the page's scripts can't reach, also
// where pages may run none. It tells what the engine keeps to itself, and does what the documents'
// interfaces ask for. Words for the program go by the console, questions by the prompt; both begin
// with a secret that is new for each program.
(() => {
  'use strict';
  if (globalThis.quorvantaCall) return;  // a page whose process has ended once may get it twice
  const secret = '%SECRET%';

  // ---- Which frame is this? The places of its ancestors among their siblings. -----------------
  const placeOf = (frame) => {
    for (let i = 0; i < frame.parent.length; ++i) if (frame.parent[i] === frame) return i;
    return -1;
  };
  const pathOf = (frame) =>
      frame === frame.parent ? [] : [...pathOf(frame.parent), placeOf(frame)];
  const path = pathOf(window).join('.');

  const tell = (what, data) => console.log(secret + JSON.stringify([what, path, data ?? null]));
  const ask = (what, data) => prompt(secret + JSON.stringify([what, path, data ?? null]));

  // ---- Links, told before the page may leave --------------------------------------------------
  const linkOf = (element) => ({
    kind: element.tagName,
    address: element.href,
    target: element.getAttribute('target') ?? ''
  });
  const links = () => Array.from(document.links, linkOf);

  // Where a link with such a target leads: the path of a frame, null for a new window.
  const frameFor = (target) => {
    const name = (target || document.querySelector('base[target]')?.target || '').toLowerCase();
    if (name === '' || name === '_self') return path;
    if (name === '_top') return '';
    if (name === '_parent') return pathOf(parent).join('.');
    if (name === '_blank') return null;
    const search = (frame) => {
      try {
        if (frame.name.toLowerCase() === name) return frame;
      } catch { /* another site's */ }
      for (let i = 0; i < frame.length; ++i) {
        const found = search(frame[i]);
        if (found) return found;
      }
      return null;
    };
    const found = search(top);
    return found ? pathOf(found).join('.') : null;
  };

  // The engine asks nobody before it leaves for an empty page.
  const stayInLetter = (event, address) => {
    if (location.protocol === 'letter:' && String(address).startsWith('about:'))
      event.preventDefault();
  };

  addEventListener('click', (event) => {
    const link = event.composedPath().find((each) => each instanceof Element && each.href &&
                                                     (each.tagName === 'A' || each.tagName === 'AREA'));
    const target = link ? link.getAttribute('target') : event.target.closest?.('form')?.target;
    // From one page of the disk to the other the engine goes by its own name for it only.
    if (link?.protocol === 'file:' && location.protocol === 'disk:')
      link.href = link.href.replace(/^file:\/*/, 'disk:/');
    tell('leaving', {links: links(), to: frameFor(target), target: target ?? ''});
    // The engine runs these at once. The program may want to keep them.
    if (link && link.protocol === 'javascript:' && ask('script', {address: link.href}) !== 'go')
      event.preventDefault();
    stayInLetter(event, link?.href);
  }, true);
  addEventListener('submit', (event) => {
    const button = event.submitter;
    stayInLetter(event, button?.hasAttribute('formaction') ? button.formAction : event.target.action);
  }, true);

  // The page's own script asks for a window; only here its wishes are still known.
  addEventListener('quorvanta-open', (event) => {
    event.stopImmediatePropagation();
    tell('opening', {features: String(event.detail ?? '')});
  }, true);

  // ---- The page's life ------------------------------------------------------------------------
  // The engine's own time of the start is wrong once the computer has slept.
  let start = 0, age = 0;
  do {  // until nothing comes between the two clocks
    age = performance.now();
    start = Date.now() - age;
  } while (performance.now() - age > 1);
  const self = () =>
      ({address: location.href, name: window.name, birth: performance.timeOrigin, start});
  tell('begin', self());
  document.addEventListener('DOMContentLoaded', () => tell('read', self()));
  addEventListener('load', () => tell('done', self()));
  addEventListener('fullscreenchange', () => {
    if (document.fullscreenElement) tell('whole');
  }, true);

  // ---- Where the person is --------------------------------------------------------------------
  const isField = (element) => element && (element.tagName === 'TEXTAREA' ||
      (element.tagName === 'INPUT' && element.selectionStart !== null) ||
      (element.tagName === 'INPUT' && ['email', 'number'].includes(element.type)));
  const isEditable = (element) =>
      document.designMode === 'on' || element?.isContentEditable ||
      (isField(element) && !element.readOnly && !element.disabled);
  let lastState = '';
  const tellState = () => {
    const element = document.activeElement;
    const text = isField(element) ? element.selectionStart !== element.selectionEnd
                                  : !getSelection().isCollapsed;
    const state = {text: Boolean(text), editable: Boolean(isEditable(element))};
    if (JSON.stringify(state) === lastState) return;
    lastState = JSON.stringify(state);
    tell('selection', state);
  };
  // How the text looks at the caret, by the commands that change it.
  const letterMarks = ['bold', 'italic', 'underline'];
  const lineMarks = ['insertOrderedList', 'insertUnorderedList', 'justifyLeft', 'justifyCenter',
    'justifyRight'];
  const looks = ['fontName', 'fontSize', 'foreColor'];
  const steps = ['undo', 'redo'];
  const lookOf = (name) => looks.includes(name) ? String(document.queryCommandValue(name))
                                                : document.queryCommandState(name);
  const tellLook = () => {
    if (document.designMode !== 'on') return;
    const look = {};
    for (const name of [...letterMarks, ...lineMarks, ...looks]) look[name] = lookOf(name);
    for (const name of steps) look[name] = document.queryCommandEnabled(name);
    tell('caret', look);
  };
  document.addEventListener('selectionchange', () => {
    tellState();
    tellLook();
  });
  document.addEventListener('focusin', tellState);
  document.addEventListener('focusout', () => setTimeout(tellState));
  document.addEventListener('select', tellState, true);
  document.addEventListener('input', () => {
    tell('edited');
    tellLook();
  });

  // A page says nothing when it has sent its fields: most are empty then, or gone.
  const written = new Set();
  addEventListener('input', (event) => {
    const field = event.composedPath()[0];
    if (event.isTrusted && isEditable(field)) written.add(field);
  }, true);
  const holdsText = (field) => field.isConnected &&
      (isField(field) ? field.value !== field.defaultValue && field.value : field.textContent).trim();
  const hasUnsentText = () => [...written].some(holdsText);

  // Frames of other sites can't be asked, so they tell. The scripts of the page don't hear it. The
  // two ports are for nothing else than to know such a message: who reads what is in another one
  // takes its streams from the page.
  const writtenMark = 'quorvanta-written', writtenFrames = new Set();
  addEventListener('message', (event) => {
    if (event.ports.length !== 2 || event.data?.[0] !== writtenMark) return;
    event.stopImmediatePropagation();
    writtenFrames[event.data[1] ? 'add' : 'delete'](event.source);
  }, true);
  const isTextInOthersFrames = () => [...writtenFrames].some((frame) => !frame.closed);
  const isOthersFrame = () => {
    try {
      return !top.document;
    } catch {
      return true;
    }
  };
  if (isOthersFrame()) {
    let isTold = false;
    const tellWritten = (has) => {
      if (has === isTold) return;
      const {port1, port2} = new MessageChannel();
      top.postMessage([writtenMark, isTold = has], '*', [port1, port2]);
    };
    const follow = () => {
      tellWritten(hasUnsentText());
      if (isTold) setTimeout(follow, 1000);
    };
    addEventListener('input', () => isTold || follow(), true);
    addEventListener('pagehide', () => tellWritten(false));
  }

  addEventListener('keydown', (event) => {
    if (event.key === 'Backspace' && !event.defaultPrevented && !event.ctrlKey && !event.altKey &&
        !isEditable(document.activeElement))
      tell('back');
  });

  // What the page has no use for: the engine would seem to take it, and do nothing.
  const refuseDrag = (event) => {
    const place = event.composedPath().find((each) => each instanceof Element);
    if (event.defaultPrevented || isEditable(place) || place?.type === 'file') return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  };
  addEventListener('dragover', () => {
    removeEventListener('dragover', refuseDrag);
    addEventListener('dragover', refuseDrag);  // the last one, after the page's own
  }, true);

  // ---- Copied pictures ------------------------------------------------------------------------
  // Nobody else may read the files of a letter, and they go with its window. So the picture itself
  // stands in for its address while the engine copies.
  const copyPictures = () => {
    const range = getSelection().rangeCount ? getSelection().getRangeAt(0) : null;
    for (const image of document.images) {
      if (!range?.intersectsNode(image) || !/^(disk|letter|file):/.test(image.src)) continue;
      const address = image.getAttribute('src'), picture = ask('picture', {address: image.src});
      if (!picture) continue;
      image.dataset.quorvantaSource = image.src;
      image.setAttribute('src', picture);
      setTimeout(() => {
        image.setAttribute('src', address);
        delete image.dataset.quorvantaSource;
      });
    }
  };
  addEventListener('copy', copyPictures);
  addEventListener('cut', copyPictures);

  // ---- Elements: numbered lists that the program refers to -----------------------------------
  const lists = new Map();
  let lastList = 0;
  const describe = (element) => {
    const about = {tag: element.tagName, id: element.id, name: element.getAttribute('name') ?? ''};
    if (element.tagName === 'A' || element.tagName === 'AREA')
      Object.assign(about, {address: element.href, target: element.getAttribute('target') ?? ''});
    else if (element.tagName === 'IMG')
      Object.assign(about, {address: element.src, html: element.outerHTML});
    else if (element.tagName === 'INPUT' && element.type === 'image')
      Object.assign(about, {address: element.src, html: element.outerHTML, image: true});
    return about;
  };
  const keep = (elements) => {
    lists.set(++lastList, elements);
    return {list: lastList, elements: elements.map(describe)};
  };
  const one = (element) => element ? keep([element]) : null;
  const elementOf = (list, index) => {
    const element = lists.get(list)?.[index];
    if (!element) throw new Error('no such element');
    return element;
  };

  // ---- Text: its characters in a row, with a line end between blocks --------------------------
  const blocks = new Set(['ADDRESS', 'BLOCKQUOTE', 'BODY', 'CENTER', 'DD', 'DIV', 'DL', 'DT', 'FORM',
    'H1', 'H2', 'H3', 'H4', 'H5', 'H6', 'HR', 'LI', 'OL', 'P', 'PRE', 'TABLE', 'TD', 'TH', 'TR', 'UL']);
  const hidden = new Set(['SCRIPT', 'STYLE', 'HEAD', 'TITLE', 'NOSCRIPT']);
  // Pieces {node, from, to, text} of a stretch; `node` is null for a line end.
  const piecesOf = (range) => {
    const pieces = [];
    const lineEnd = () => {
      if (pieces.length && pieces.at(-1).text !== '\n') pieces.push({node: null, text: '\n'});
    };
    const visit = (node) => {
      if (!range.intersectsNode(node) || hidden.has(node.nodeName)) return;
      if (node.nodeType === Node.TEXT_NODE) {
        const from = node === range.startContainer ? range.startOffset : 0;
        const to = node === range.endContainer ? range.endOffset : node.length;
        if (to > from && (node.data.trim() || node.parentElement.closest('pre') ||
                          !/\n/.test(node.data)))
          pieces.push({node, from, to, text: node.data.slice(from, to).replaceAll('\u00a0', ' ')});
      } else if (node.nodeName === 'BR') {
        const isEmptyLine = !pieces.length || pieces.at(-1).text === '\n';
        const index = [...node.parentNode.childNodes].indexOf(node);
        const place = isEmptyLine ? {node: node.parentNode, offset: index} : null;
        pieces.push({node: null, text: '\n', place});
      } else {
        const block = blocks.has(node.nodeName);
        if (block) lineEnd();
        for (const child of node.childNodes) visit(child);
        if (block && !node.contains(range.endContainer)) lineEnd();
      }
    };
    visit(range.commonAncestorContainer);
    return pieces;
  };
  const textOf = (range) => piecesOf(range).map((piece) => piece.text).join('');
  // The place `offset` characters behind the first piece's start; null: beyond the last.
  const placeAt = (pieces, offset, atEnd) => {
    let before = 0, last = null;
    for (const piece of pieces) {
      const length = piece.text.length;
      if (piece.node) {
        if (offset < before + length || (atEnd && offset === before + length))
          return {node: piece.node, offset: piece.from + Math.max(0, offset - before)};
        last = {node: piece.node, offset: piece.to};
      } else if (piece.place && offset === before) {
        return piece.place;
      }
      before += length;
    }
    return last;
  };
  const whole = () => {
    const range = document.createRange();
    range.selectNodeContents(document.body ?? document.documentElement);
    return range;
  };
  const restFrom = (node, offset) => {
    const range = whole();
    range.setStart(node, offset);
    return range;
  };
  const upTo = (node, offset) => {
    const range = whole();
    range.setEnd(node, offset);
    return range;
  };

  // ---- The caret's place, as a page made of the same HTML has it -------------------------------
  // While a person writes, a text may lie there in several pieces.
  const isText = (node) => node?.nodeType === Node.TEXT_NODE;
  const wholeNodes = (parent) => Array.from(parent.childNodes)
      .filter((each) => !isText(each) || (each.length && !isText(each.previousSibling)));
  const caretPath = () => {
    const {focusNode, focusOffset} = getSelection();
    if (!focusNode || !document.body.contains(focusNode)) return null;
    let node = focusNode, offset = focusOffset;
    if (isText(node)) {
      for (; isText(node.previousSibling); node = node.previousSibling)
        offset += node.previousSibling.length;
    } else {
      const behind = node.childNodes[offset];
      offset = wholeNodes(node).filter((each) => !behind || each.compareDocumentPosition(behind) &
          Node.DOCUMENT_POSITION_FOLLOWING).length;
    }
    const path = [offset];
    for (; node !== document.body; node = node.parentNode)
      path.unshift(wholeNodes(node.parentNode).indexOf(node));
    return path;
  };
  const collapseTo = (path) => {
    const node = path.slice(0, -1).reduce((parent, place) => wholeNodes(parent)[place],
                                          document.body);
    const offset = path.at(-1), behind = isText(node) ? null : wholeNodes(node)[offset];
    getSelection().collapse(node, isText(node) ? Math.min(offset, node.length)
                                  : behind ? Array.from(node.childNodes).indexOf(behind)
                                           : node.childNodes.length);
  };

  const ranges = new Map();
  let lastRange = 0;
  const keepRange = (range) => {
    ranges.set(++lastRange, range);
    return lastRange;
  };
  const rangeOf = (number) => {
    const range = ranges.get(number);
    if (!range) throw new Error('no such range');
    return range;
  };

  const isWordCharacter = (character) => /[\p{L}\p{N}_']/u.test(character ?? '');
  // By characters; gives how far it went.
  const moveStart = (range, count) => {
    const from = [range.startContainer, range.startOffset];
    const pieces = piecesOf(count > 0 ? restFrom(...from) : upTo(...from));
    const length = pieces.reduce((sum, piece) => sum + piece.text.length, 0);
    const moved = Math.min(Math.abs(count), length);
    const place = placeAt(pieces, count > 0 ? moved : length - moved, count < 0);
    if (moved && place) range.setStart(place.node, place.offset);
    return count > 0 ? moved : -moved;
  };

  // What was chosen for the next letters goes when the caret is set, even to the same place.
  const keepLook = (change) => {
    const chosen = [...letterMarks, ...looks].map((name) => [name, lookOf(name)]);
    change();
    for (const [name, value] of chosen)
      if (lookOf(name) !== value) document.execCommand(name, false, value);
  };
  // A caret that was set while the page had no keyboard takes no letters until it is set anew.
  addEventListener('focus', () => {
    if (document.designMode === 'on' && getSelection().rangeCount)
      keepLook(() => select(getSelection().getRangeAt(0).cloneRange()));
  });
  // Qt 6.4 would put a caret behind a line's last letter in front of its first.
  const keepCaret = (change) => {
    const selection = getSelection(), node = selection.focusNode;
    const isInText = selection.isCollapsed && node?.nodeType === Node.TEXT_NODE;
    const before = isInText ? textOf(upTo(node, selection.focusOffset)).length : 0;
    const done = change();
    const place = before ? placeAt(piecesOf(whole()), before, true) : null;
    if (place && document.body.contains(place.node)) selection.collapse(place.node, place.offset);
    return done;
  };

  const select = (range) => {
    const selection = getSelection();
    selection.removeAllRanges();
    selection.addRange(range);
  };
  // Changes by commands can be undone, so pages that are edited are changed by no other way.
  const replace = (number, command, value) => {
    const range = rangeOf(number);
    if (document.designMode === 'on') {
      select(range);
      const start = upTo(range.startContainer, range.startOffset);
      const before = textOf(start).length;
      document.execCommand(value === '' ? 'delete' : command, false, value);
      const end = getSelection().getRangeAt(0);
      const first = placeAt(piecesOf(whole()), before, false);
      const changed = document.createRange();
      changed.setStart(first ? first.node : end.startContainer, first ? first.offset : end.startOffset);
      changed.setEnd(end.endContainer, end.endOffset);
      ranges.set(number, changed);
    } else {
      range.deleteContents();
      range.insertNode(command === 'insertText' ? document.createTextNode(value)
                                                : range.createContextualFragment(value));
    }
  };

  // ---- Paper ----------------------------------------------------------------------------------
  // Beside the page's own, so that no copy of the page has it.
  const paperStyle = new CSSStyleSheet();
  // How much room the page takes if it is offered no more than this.
  const widthWithin = (offered) => {
    const scroller = document.scrollingElement ?? document.documentElement;
    const surplus = Math.max(0, scroller.clientWidth - offered);
    if (!document.adoptedStyleSheets.includes(paperStyle))
      document.adoptedStyleSheets = [...document.adoptedStyleSheets, paperStyle];
    paperStyle.replaceSync(
        `html { overflow-wrap: break-word; margin-inline-start: ${surplus}px !important }`);
    return scroller.scrollWidth - surplus;
  };

  // ---- What the program may call --------------------------------------------------------------
  const functions = {
    all: () => keep(Array.from(document.querySelectorAll('*'))),
    links: () => keep(Array.from(document.links)),
    images: () => keep(Array.from(document.images)),
    forget: (list) => lists.delete(list),
    body: () => one(document.body),
    elementText: (list, index) => elementOf(list, index).innerText,
    elementHtml: (list, index) => elementOf(list, index).outerHTML,
    height: (list, index) => elementOf(list, index).clientHeight,
    setSource: (list, index, address) => {
      elementOf(list, index).src = address;
    },
    // The body stands for the page, whichever of the two scrolls.
    scrollTop: (list, index) => scrollerOf(elementOf(list, index)).scrollTop,
    scroll: (list, index, part) => {
      const scroller = scrollerOf(elementOf(list, index));
      const page = Math.max(20, scroller.clientHeight - 20);
      const ways = {pagedown: page, pageup: -page, down: 40, up: -40,
        scrollbarpagedown: page, scrollbarpageup: -page, scrollbardown: 40, scrollbarup: -40};
      scroller.scrollBy({top: ways[part.toLowerCase()] ?? 0, behavior: 'instant'});
    },

    // A page stays white until its style sheets are there, however long their servers are silent.
    // Answers whether more may follow.
    dropSilentStyles: () => {
      for (const link of document.querySelectorAll('link[rel~="stylesheet" i]'))
        if (!link.sheet) link.remove();
      const isSilent = (rule) => rule instanceof CSSImportRule && !rule.styleSheet;
      for (const style of document.querySelectorAll('style')) {
        const rules = Array.from(style.sheet?.cssRules ?? []);
        if (!rules.some(isSilent)) continue;
        const rest = document.createElement('style');
        rest.textContent = rules.filter((rule) => !isSilent(rule)).map((rule) => rule.cssText).join('');
        style.replaceWith(rest);
      }
      return document.readyState === 'loading';
    },

    kind: () => document.contentType,
    hasUnsentText: () => hasUnsentText() || isTextInOthersFrames(),
    // Paper can't be scrolled: long words break, and what is too wide becomes smaller. If nobody
    // could read it then, the rest of the page stays as it is.
    fitToPaper: (widest) => {
      const smallest = 0.7;
      const zoom = widest / widthWithin(widest);
      const change = zoom < 1 && zoom >= smallest ? `zoom: ${zoom}` : '';
      paperStyle.replaceSync(`@media print { html { overflow-wrap: break-word; ${change} } }`);
    },
    // For a copy of the page. The addresses in them are whole, and other letters than those of
    // ASCII written so that they suit each code page.
    importedStyles: () => {
      const texts = [];
      const whole = (text, base) => text.replace(
          /url\("([^"]*)"\)/g, (all, address) => `url("${new URL(address, base).href}")`);
      const take = (sheet, isImported) => {
        let rules = [];
        try { rules = Array.from(sheet.cssRules); } catch { }  // another site's
        for (const rule of rules) {
          if (!(rule instanceof CSSImportRule)) {
            if (isImported) texts.push(whole(rule.cssText, sheet.href));
          } else if (rule.styleSheet) {
            const media = rule.media.mediaText;
            if (media) texts.push(`@media ${media} {`);
            take(rule.styleSheet, true);
            if (media) texts.push('}');
          }
        }
      };
      for (const sheet of document.styleSheets) take(sheet, false);
      return texts.join('\n').replaceAll('</', '<\\/').replace(
          /[^\x00-\x7f]/gu, (letter) => `\\${letter.codePointAt(0).toString(16)} `);
    },

    go: (address) => {
      location.href = address;
    },
    open: (address, target) => {
      window.open(address, target);
    },

    startEditing: (caret) => {
      document.designMode = 'on';
      window.focus();
      try {
        if (caret) return collapseTo(caret);
      } catch { /* the engine has read the text in another way */ }
      // A caret beside the first block instead of in it would take no letters.
      let first = document.body;
      while (first.firstChild && first.firstChild.nodeName !== 'BR') first = first.firstChild;
      getSelection().collapse(first, 0);
    },
    run: (command, value) => {
      const run = () => document.execCommand(command, false, value);
      const isForLines = [...lineMarks, 'indent', 'outdent'].includes(command);
      const done = isForLines ? keepCaret(run) : run();
      tellLook();  // what is chosen for the next letters changes nothing yet
      return done;
    },
    // As a person goes on with it, and, where that is wanted, as it is read.
    written: (isFinished) => ({
      html: pageText(document.documentElement), caret: caretPath(),
      finished: isFinished ? functions.html() : null
    }),
    // With links where a person wrote addresses.
    html: () => {
      // A copy in the same document would fetch all its pictures again.
      const page = document.implementation.createHTMLDocument('').importNode(
          document.documentElement, true);
      if (document.designMode === 'on') quorvantaWriting.linkAddresses(page);
      return pageText(page);
    },

    range: (list, index) => {
      const range = document.createRange();
      range.selectNodeContents(elementOf(list, index));
      return keepRange(range);
    },
    selection: () => keepRange(getSelection().rangeCount ? getSelection().getRangeAt(0).cloneRange()
                                                         : whole().cloneRange()),
    deselect: () => getSelection().removeAllRanges(),
    rangeForget: (number) => ranges.delete(number),
    rangeCopy: (number) => keepRange(rangeOf(number).cloneRange()),
    rangeText: (number) => textOf(rangeOf(number)),
    rangeSetText: (number, text) => replace(number, 'insertText', text),
    rangePaste: (number, html) => replace(number, 'insertHTML', html),
    rangeHtml: (number) => {
      const holder = document.createElement('div');
      holder.append(rangeOf(number).cloneContents());
      return holder.innerHTML;
    },
    rangeMove: (number, count) => {
      const range = rangeOf(number);
      const place = placeAt(piecesOf(restFrom(range.startContainer, range.startOffset)), count, true);
      if (place) range.setStart(place.node, place.offset);
      range.collapse(true);
      return place ? count : 0;
    },
    rangeCollapse: (number, toStart) => rangeOf(number).collapse(toStart),
    rangeMoveStart: (number, count) => moveStart(rangeOf(number), count),
    rangeSet: (number, how, other) => {
      const range = rangeOf(number), from = rangeOf(other);
      const [own, theirs] = how.toLowerCase().split('to');
      const node = theirs === 'start' ? from.startContainer : from.endContainer;
      const offset = theirs === 'start' ? from.startOffset : from.endOffset;
      if (own === 'start') range.setStart(node, offset);
      else range.setEnd(node, offset);
    },
    rangeSelect: (number) => select(rangeOf(number)),
    rangeReveal: (number) => {
      const range = rangeOf(number);
      const element = range.startContainer.nodeType === Node.TEXT_NODE
          ? range.startContainer.parentElement : range.startContainer;
      element.scrollIntoView({block: 'nearest'});
    },
    rangeFind: (number, text, count, flags) => {
      const range = rangeOf(number);
      const backwards = count < 0 || (flags & 1);
      const pieces = piecesOf(backwards ? upTo(range.startContainer, range.startOffset)
                                        : restFrom(range.startContainer, range.startOffset));
      let all = pieces.map((piece) => piece.text).join('');
      let wanted = text.replaceAll('\u00a0', ' ');
      if (!(flags & 4)) [all, wanted] = [all.toLowerCase(), wanted.toLowerCase()];
      const limit = Math.abs(count) || all.length;
      const fits = (at) => !(flags & 2) ||
          (!isWordCharacter(all[at - 1]) && !isWordCharacter(all[at + wanted.length]));
      const search = (from) => backwards ? all.lastIndexOf(wanted, from) : all.indexOf(wanted, from);
      let at = wanted ? search(backwards ? all.length : 0) : -1;
      while (at >= 0 && !fits(at)) at = backwards && at === 0 ? -1 : search(at + (backwards ? -1 : 1));
      const distance = backwards ? all.length - at : at + wanted.length;
      if (at < 0 || distance > limit) return false;
      const start = placeAt(pieces, at, false), end = placeAt(pieces, at + wanted.length, true);
      range.setStart(start.node, start.offset);
      range.setEnd(end.node, end.offset);
      return true;
    },
    mindsLeaving: () => {
      if (!navigator.userActivation.hasBeenActive) return false;
      const leaving = document.createEvent('BeforeUnloadEvent');
      leaving.initEvent('beforeunload', false, true);
      dispatchEvent(leaving);
      return leaving.defaultPrevented || Boolean(leaving.returnValue) || isTextInOthersFrames();
    },
    // From the selection on, in all frames, and once more from the other end.
    findNext: (text, backwards, matchCase) =>
        window.find(text, matchCase, backwards, true, false, true, false),
    rangeArea: (number) => {
      const range = rangeOf(number);
      const area = range.getClientRects()[0] ?? range.getBoundingClientRect();
      return [area.left, area.top, area.right, area.bottom];
    }
  };
  // Without what was added to find its pictures.
  const pageText = (page) => {
    const type = document.doctype, added = page.querySelector('base[data-quorvanta]');
    return (type ? new XMLSerializer().serializeToString(type) + '\r\n' : '') +
        page.outerHTML.replace(added?.outerHTML ?? '', '');
  };
  const scrollerOf = (element) =>
      element === document.body ? document.scrollingElement ?? element : element;

  // Gives [result], or null when the call failed.
  globalThis.quorvantaCall = (steps, name, given) => {
    try {
      if (steps.length) return window[steps[0]].quorvantaCall(steps.slice(1), name, given);
      return [functions[name](...given) ?? null];
    } catch {
      return null;
    }
  };
})();
