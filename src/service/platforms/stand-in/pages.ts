import { escapeHtml } from '../../html-page.ts';
import type { Platform, Question, Reply } from './serve.ts';

const page = (title: string, body: string): Reply => ({
  html: `<!doctype html><html lang="zh-CN"><meta name="viewport" content="width=device-width"><title>${title}</title>
    <body style="font: 16px/1.8 sans-serif; max-width: 32rem; margin: 2rem auto; padding: 0 1rem"><h1>${title}</h1>${body}`,
});

/** Where somebody says who she is: each name leads back to this address with `who`. */
export function whoPage(title: string, { query }: Question, people: { id: string; name: string }[]): Reply {
  const links = people.map(({ id, name }) => {
    const choice = new URLSearchParams([...query, ['who', id]]);
    return `<li><a href="?${escapeHtml(String(choice))}">${escapeHtml(name)}</a></li>`;
  });
  return page(title, `<ul>${links.join('')}</ul>`);
}

/** Where each stand-in's own page is, by its name. */
export const startPage = (hosts: Record<string, string>): Reply =>
  page(
    '模拟平台',
    `<ul>${Object.entries(hosts)
      .map(([name, host]) => `<li><a href="/${host}/">${name}</a></li>`)
      .join('')}</ul>`,
  );

export const refusalPage = (title: string, why: string): Reply => page(title, `<p>${escapeHtml(why)}</p>`);

/**
 * What to enter in the workbench, and what can be made to go wrong, each by its name. Tests add to `troubles`. `received`
 * lists what people would have got, the newest first.
 */
export const trialPage =
  (
    title: string,
    app: Record<string, string>,
    names: readonly string[],
    troubles: Set<string>,
    received: () => string[] = () => [],
  ): Platform =>
  ({ query }) => {
    if (query.has('saved')) {
      troubles.clear();
      for (const name of query.getAll('trouble')) troubles.add(name);
    }
    const facts = Object.entries(app).map(([label, value]) => `<li>${label}：<code>${escapeHtml(value)}</code></li>`);
    const list = received()
      .map((text) => `<hr><p style="white-space: pre-wrap">${escapeHtml(text)}</p>`)
      .join('');
    const boxes = names.map(
      (name) =>
        `<label style="display: block"><input type="checkbox" name="trouble" value="${name}"${troubles.has(name) ? ' checked' : ''}> ${name}</label>`,
    );
    return page(
      title,
      `<ul>${facts.join('')}</ul><form>${boxes.join('')}<button name="saved">保存</button></form>${list}`,
    );
  };
