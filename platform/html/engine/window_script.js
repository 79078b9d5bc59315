// Runs with the page's own scripts: only there the wishes for a new window can be seen.
(() => {
  const open = window.open;
  const send = EventTarget.prototype.dispatchEvent.bind(window);
  const Told = CustomEvent;
  window.open = function(address, target, features) {
    send(new Told('quorvanta-open', {detail: features}));
    return open.apply(this === undefined ? window : this, arguments);
  };
})();
