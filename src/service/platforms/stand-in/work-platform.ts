import { randomBytes } from 'node:crypto';
import { escapeHtml } from '../../html-page.ts';
import type { Platform, Question, Reply } from './serve.ts';

/** A school, as 企业微信, 钉钉 and 飞书 know it. A test changes it. */
export interface School {
  departments: { id: string; name: string /** null: directly under the school. */; parent: string | null }[];
  people: Worker[];
}

export interface Worker {
  id: string;
  name: string;
  title: string;
  staffNo: string;
  phone: string;
  email: string;
  /** The main one first; none: she belongs to the school itself. */
  departments: string[];
}

export function newSchool(): School {
  const department = (id: string, name: string, parent: string | null = null) => ({ id, name, parent });
  const worker = (id: string, name: string, title: string, number: number, departments: string[]): Worker => ({
    ...{ id, name, title, departments, staffNo: `T00${number}`, phone: `1391000000${number}` },
    email: `${id}@qinghe.example`,
  });
  return {
    departments: [department('2', '教务处'), department('3', '德育处'), department('4', '信息中心', '2')],
    people: [
      worker('fangyanqiu', '方砚秋', '校长', 1, []),
      worker('linxiaoyu', '林晓雨', '班主任', 2, ['3', '2']),
      worker('zhoumingyuan', '周明远', '数学教师', 3, ['2']),
      worker('gaoyaning', '高雅宁', '信息技术教师', 4, ['4']),
    ],
  };
}

/** Codes that work once, or tokens that work until they end. */
export function handOut<Value>(lifeSeconds: number) {
  const out = new Map<string, { value: Value; until: number }>();
  const read = (key: string) => {
    const found = out.get(key);
    return found && found.until > Date.now() ? found.value : undefined;
  };
  return {
    give(value: Value): string {
      const key = randomBytes(12).toString('hex');
      out.set(key, { value, until: Date.now() + lifeSeconds * 1000 });
      return key;
    },
    read,
    take(key: string) {
      const value = read(key);
      out.delete(key);
      return value;
    },
    /** Platforms end tokens early, now and then. */
    endAll: () => out.clear(),
  };
}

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
