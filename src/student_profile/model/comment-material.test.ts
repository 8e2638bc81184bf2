/*
 * Checks how the areas of a profile become sentences for a term comment, how single values are put
 * into words, and how the sentences are joined to typed text. The profiles hold just the fields
 * that are read and are cast to the full type, so the compiler won't tell when the code starts to
 * read another.
 */
import { describe, expect, it } from 'vitest';
import type { StudentProfile360 } from '../contract.ts';
import { buildCommentMaterialLines, materialValueText, withMaterial } from './comment-material.ts';

const ready = <Data>(data: Data) => ({ state: 'READY' as const, data });
const closed = { state: 'UNAVAILABLE' as const, data: null };
const observation = (label: string, value: unknown, sensitivity = 'ORGANIZATION') => ({ label, value, sensitivity });

describe('material for a comment', () => {
  it('quotes each area that answered, and no private observation', () => {
    // LATE comes first in counts but 正常 first in the sentence, as the labels set the order. {} has
    // no words, so 其他 stands without a value.
    const profile = {
      attendance: ready({ windowDays: 30, counts: { LATE: 1, PRESENT: 18 }, leavePlans: [] }),
      grades: ready({ recent: [{ examTitle: '期中考试', occurredOn: '2026-11-10', rawScore: null, fullScore: 120 }] }),
      growth: ready({ growthValueBalance: 42, beanBalance: 17 }),
      observations: ready({
        items: [
          observation('家庭情况', '不应引用', 'PRIVATE'),
          observation('特长', ['合唱', '', '绘画']),
          observation('课代表', true),
          observation('其他', {}),
        ],
      }),
    } as unknown as StudentProfile360;
    expect(buildCommentMaterialLines(profile)).toEqual([
      '考勤（近 30 天）：正常 18，迟到 1。',
      '最近成绩：期中考试（2026-11-10）—/120。',
      '成长记录：成长值 42，星粒 17。',
      '档案观察：特长：合唱、绘画；课代表：是；其他。',
    ]);
    // An area that is READY with an empty list is as silent as a closed one.
    const silent = { attendance: closed, grades: ready({ recent: [] }), growth: closed, observations: closed };
    expect(buildCommentMaterialLines(silent as unknown as StudentProfile360)).toEqual([]);
  });

  it('writes values in words', () => {
    // The inner list [1] goes through the same function before it is joined, which gives 1、二.
    expect([' 好 ', ' ', 1.5, Number.NaN, false, [], [[1], '二'], { a: 1 }].map(materialValueText)).toEqual([
      '好',
      null,
      '1.5',
      null,
      '否',
      null,
      '1、二',
      null,
    ]);
  });

  it('is cut at the limit, never what was typed', () => {
    expect(withMaterial('  ', ['一', '二'])).toBe('  一\n二');
    expect(withMaterial('好', ['一'])).toBe('好\n\n一');
    // 1990 characters and two line breaks leave room for 8 more, which is 素材 four times.
    expect(withMaterial('字'.repeat(1990), ['素材'.repeat(20)])).toBe(`${'字'.repeat(1990)}\n\n${'素材'.repeat(4)}`);
    // Already over the limit, so the typed text stays whole and none of the material is added.
    expect(withMaterial('字'.repeat(2005), ['素材'])).toBe('字'.repeat(2005));
  });
});
