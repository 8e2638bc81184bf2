import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from './workbench.ts';

/** Came after Chromium 108 or Safari 16.4. The type checker refuses such words of the language in our own code only. */
const TOO_NEW = new RegExp(
  [
    /\.(toSorted|toReversed|toSpliced|isWellFormed|toWellFormed|isSubsetOf|isSupersetOf|isDisjointFrom|symmetricDifference)\(/,
    /\b(URL\.(canParse|parse)|(Object|Map)\.groupBy|Promise\.(withResolvers|try)|Array\.fromAsync|Iterator\.from)\b/,
    /\b(Response\.json|AbortSignal\.any|RegExp\.escape|Math\.sumPrecise|new (Highlight|CustomStateSet|URLPattern))\b/,
    /\.(checkVisibility|showPopover|hidePopover|togglePopover|moveBefore|setHTML)\(/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'g',
);

/** Where the code itself asks first whether the browser has it, or goes on without. */
const ASKS_FIRST = [
  /^assets\/agent-.*: (URL\.canParse|\.checkVisibility\()$/,
  /^assets\/floating-parts-.*: \.checkVisibility\($/,
  /^assets\/index-.*: \.(show|hide)Popover\($/,
];

test('no script that browsers get calls what the oldest of them lack', () => {
  const found = ['dist/workbench', 'dist/hush-grove', 'site'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.(js|html)$/.test(file))
      .flatMap((file) =>
        (readFileSync(join(folder, file), 'utf8').match(TOO_NEW) ?? []).map((call) => `${file}: ${call}`),
      ),
  );
  expect(found.filter((call) => !ASKS_FIRST.some((known) => known.test(call)))).toEqual([]);
});

for (const path of ['/workbench/', '/hush-grove/', '/student/screen']) {
  test(`a browser that is too old is told so in place of ${path}`, async ({ page }) => {
    await page.addInitScript(() => Reflect.deleteProperty(CSS, 'registerProperty'));
    await page.goto(path);
    await expect(page.getByRole('alert')).toContainText('浏览器版本过低');
    expect(await page.locator('body').innerText()).toMatch(/^.{20,80}$/);
    expect(await page.evaluate(() => document.scripts.length)).toBe(1);
  });
}
