/** The first stop of the Tab key: past the menu and the bar at the top. Nobody else sees it. */
export function SkipLink() {
  return (
    // biome-ignore lint/a11y/useValidAnchor: it leads to a place on the page, which a button doesn't say
    <a
      href="#page"
      onClick={(event) => {
        event.preventDefault(); // the address stays that of the page
        document.querySelector('main')?.focus();
      }}
      className="fixed top-2 left-2 z-80 rounded-control border border-line bg-raised px-3 py-2 text-primary shadow-pop not-focus:sr-only"
    >
      跳到页面内容
    </a>
  );
}
