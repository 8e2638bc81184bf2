import { readSampleClasses } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { hashOf, newToken } from '#service/grants.ts';
import { pairedLabel } from '../model/displays.ts';
import { announcements, displays } from './tables.ts';

const HOUR_MS = 3_600_000;

type Said = Partial<typeof announcements.$inferInsert> & { content: string; hoursAgo: number; isRetired?: true };

const SAID: Said[] = [
  { content: '明天数学课要用圆规，今晚放进书包。', hoursAgo: 3 },
  { content: '周五下午大扫除，请带一块抹布。', hoursAgo: 26, priority: 'IMPORTANT', pinDurationMinutes: 10 },
  { content: '今天我们完成了班级图书角的整理。', hoursAgo: 50, category: 'CLASS_UPDATE' },
  { content: '校服尺码表请今天交到讲台。', hoursAgo: 75, isRetired: true },
];

/** In every class a display that is switched off now, and what was announced on it this week. */
export async function sampleDisplay(db: Db) {
  const ago = (hours: number) => new Date(Date.now() - hours * HOUR_MS);
  for (const { classId, teacherId: createdBy } of await readSampleClasses(db)) {
    await db.insert(displays).values({
      classId,
      createdBy,
      sessionKind: 'DISPLAY_DEVICE',
      secretHash: hashOf(newToken()),
      label: pairedLabel('教室前屏'),
      remark: '讲台左侧的电脑',
      createdAt: ago(24 * 40),
      lastSeenAt: ago(14),
      expiresAt: ago(-24 * 325),
    });
    for (const { hoursAgo, isRetired, ...said } of SAID) {
      await db.insert(announcements).values({
        classId,
        createdBy,
        marquee: true,
        priority: 'NORMAL',
        category: 'CLASS_NOTICE',
        pinDurationMinutes: 0,
        ...said,
        createdAt: ago(hoursAgo),
        expiresAt: ago(hoursAgo - 720),
        retiredAt: isRetired ? ago(hoursAgo - 6) : null,
      });
    }
  }
}
