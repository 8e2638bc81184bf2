/**
 * Waits for the answer to a write. What would have followed it finds nobody here when the page is closed meanwhile:
 * `sendRest` sends it then.
 */
export async function answerOrRest<Answer>(answer: Promise<Answer>, sendRest: () => void): Promise<Answer> {
  window.addEventListener('pagehide', sendRest);
  try {
    return await answer;
  } finally {
    window.removeEventListener('pagehide', sendRest);
  }
}
