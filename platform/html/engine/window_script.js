// Runs with the page's own scripts: only there the wishes for a new window can be seen.
(() => {
  const send = EventTarget.prototype.dispatchEvent.bind(window);
  const Told = CustomEvent;
  const tellsWishesOf = (owner) => {
    const open = owner.open;
    owner.open = function(address, target, features) {
      if (features !== undefined || this !== document)
        send(new Told('quorvanta-open', {detail: features}));
      return open.apply(this === undefined ? window : this, arguments);
    };
  };
  tellsWishesOf(window);
  tellsWishesOf(Document.prototype);  // what a plain "open" is in the text of a button's onclick

  // Files go up by uploads and come by downloads: no page writes to one of the person's. Where these
  // are missing, pages know that.
  for (const name of ['showOpenFilePicker', 'showSaveFilePicker', 'showDirectoryPicker'])
    delete window[name];

  // Pages of the disk keep nothing. What was saved with them, and runs again, doesn't expect that.
  if (!location.protocol.startsWith('http')) {
    const instead = (owner, name, about) =>
        Object.defineProperty(owner, name, {configurable: true, ...about});
    for (const name of ['localStorage', 'sessionStorage']) {
      const kept = new Map();
      instead(window, name, {value: {
        getItem: (key) => kept.get(String(key)) ?? null,
        setItem: (key, value) => void kept.set(String(key), String(value)),
        removeItem: (key) => void kept.delete(String(key)),
        clear: () => kept.clear(),
        key: (index) => [...kept.keys()][index] ?? null,
        get length() { return kept.size; }
      }});
    }
    instead(document, 'cookie', {get: () => '', set: () => {}});
  }

  // The engine lets pages write to the clipboard only in the old way, after a click.
  if (window.Clipboard) {
    Clipboard.prototype.writeText = (text) => new Promise((done, fail) => {
      const give = (event) => {
        event.clipboardData.setData('text/plain', text);
        event.preventDefault();
        event.stopImmediatePropagation();
      };
      window.addEventListener('copy', give, true);
      const isWritten = document.execCommand('copy');
      window.removeEventListener('copy', give, true);
      if (isWritten)
        done();
      else
        fail(new DOMException('Write permission denied.', 'NotAllowedError'));
    });
  }
})();
