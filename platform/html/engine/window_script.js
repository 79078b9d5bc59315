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
