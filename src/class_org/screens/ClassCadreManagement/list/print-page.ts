/** Prints a page that nobody sees. False when the browser does not let it. */
export async function printPage(html: string, title: string): Promise<boolean> {
  const frame = document.createElement('iframe');
  frame.title = title;
  frame.ariaHidden = 'true';
  Object.assign(frame.style, {
    position: 'fixed',
    left: '-10000px',
    top: '0',
    width: '297mm',
    height: '210mm',
    border: '0',
  });
  frame.srcdoc = html;
  // Listened for before the frame joins the document, where its loading begins, so the event
  // cannot be missed.
  const isLoaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  document.body.append(frame);
  await isLoaded;
  try {
    const page = frame.contentWindow;
    if (!page) throw new Error('No page to print.');
    // Registered before print(), which may block until the print dialog closes. The frame has to
    // outlive the printing.
    page.addEventListener('afterprint', () => frame.remove(), { once: true });
    page.focus();
    page.print();
    return true;
  } catch {
    frame.remove();
    return false;
  }
}
