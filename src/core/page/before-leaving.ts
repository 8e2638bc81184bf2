/** Chromium breaks off what is on its way some 10 ms before it says that the page is left, a busy computer earlier. */
const LEFT_BY_THEN_MS = 300;

/**
 * Waits for the answer to a write. If the page is closed, left or loaded anew before it comes, `sendRest` sends what would
 * have followed the answer.
 */
export async function answerOrRest<Answer>(answer: Promise<Answer>, sendRest: () => void): Promise<Answer> {
  window.addEventListener('pagehide', sendRest);
  try {
    return await answer;
  } catch (error) {
    // Until it is known why, nothing is taken back: `sendRest` needs what was pressed.
    if (error instanceof TypeError) await new Promise((resolve) => setTimeout(resolve, LEFT_BY_THEN_MS));
    throw error;
  } finally {
    window.removeEventListener('pagehide', sendRest);
  }
}
