/**
 * Waits for the answer to a write. If the page is closed before it comes, `sendRest` sends what would have followed the
 * answer.
 */
export async function answerOrRest<Answer>(answer: Promise<Answer>, sendRest: () => void): Promise<Answer> {
  window.addEventListener('pagehide', sendRest);
  try {
    return await answer;
  } finally {
    window.removeEventListener('pagehide', sendRest);
  }
}
