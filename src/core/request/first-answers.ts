import { isTelemetry } from './is-telemetry.ts';

/** An answer that the service sent along with the page, to a question that every start of the workbench asks. */
export interface FirstAnswer {
  path: string;
  /** Of what it depends on, if on an account at all. */
  accountId?: string;
  roleId?: string;
  status: number;
  /** The version that a change of it has to name. */
  etag?: string;
  body: string;
}

/** After this the page asks the service, as it does for everything else and for everything a second time. */
const FRESH_MS = 5_000;

let answers: FirstAnswer[] = [];
let areNew = false;

/** Whether what was read from them is still as good as what the service would say. */
export const areFirstAnswersNew = () => areNew;

/** Whether this one has come along and waits to be read. */
export const hasFirstAnswer = (path: string) => answers.some((answer) => answer.path === path);

/** The page's own copy is removed: what it holds is nobody's business later on. */
export function readFirstAnswers(): void {
  const element = document.getElementById('first-answers');
  if (!element) return;
  answers = JSON.parse(element.textContent ?? '[]');
  areNew = true;
  element.remove();
  setTimeout(forgetFirstAnswers, FRESH_MS);
}

function forgetFirstAnswers(): void {
  answers = [];
  areNew = false;
}

/** The answer to just this question, once and while it is fresh. A write may change any: then all are forgotten. */
export function firstAnswer(target: unknown, { method = 'GET', headers }: RequestInit = {}): Response | undefined {
  if (method !== 'GET' && !isTelemetry(String(target))) forgetFirstAnswers();
  if (answers.length === 0) return undefined;
  const asked = new Headers(headers);
  const index = answers.findIndex(
    ({ path, accountId, roleId }) =>
      path === target &&
      (!accountId ||
        (asked.get('X-Kelvo-Account-Context') === accountId && (asked.get('X-Kelvo-Role-Context') ?? '') === roleId)),
  );
  if (index === -1) return undefined;
  const [answer] = answers.splice(index, 1) as [FirstAnswer];
  const { status, etag, body } = answer;
  // What is here already is given at once: a body of the browser's own takes a way through its network.
  return Object.assign(new Response(null, { status, headers: etag ? { ETag: etag } : {} }), {
    text: async () => body,
    json: async () => JSON.parse(body),
  });
}
