// In a browser without what the pages stand on, a sentence takes the page's place. Old syntax only: such a browser stops at
// anything newer. It asks for what came with Chromium 108, Safari 16.4 and Firefox 128.
(function () {
  var css = window.CSS;
  if (css && css.registerProperty && css.supports('height: 1dvh') && css.supports('selector(:has(a))')) return;
  document.write(
    '<p role="alert" style="max-width: 480px; margin: 20vh auto; padding: 0 24px; font: 18px/1.8 sans-serif">' +
      '浏览器版本过低，请更新浏览器，或换用 Chrome、Edge 108 以上版本；iPhone 和 iPad 请先把系统更新到 16.4 以上。</p>' +
      '<plaintext style="display: none">' // all that follows in the page is text, and runs nothing
  );
})();
