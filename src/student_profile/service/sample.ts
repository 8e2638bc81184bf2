/*
 * Fills the student profile tables with made-up rows, one sample class after the other. The place
 * of a class in the list becomes its seed, and a drawer made from it decides which honours,
 * keywords and comment texts its students get. The growth targets are the same for each class and
 * are written first. The other rows are gathered in memory and then inserted with one statement
 * per table.
 */
import type { SamplePeople } from '#core/service/sample.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import type { GrowthDimensionKey } from '#growth/model/growth-dimensions.ts';
import { drawer, readSampleClasses, type SampleClass } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import type { HonorLevel } from '../contract.ts';
import { commentTermOf } from '../model/comment-term.ts';
import { growthTargets, studentHonours, studentKeywords, termComments } from './tables.ts';

const TARGETS: Record<GrowthDimensionKey, number> = {
  MORAL: 45,
  INTELLECTUAL: 40,
  PHYSICAL: 15,
  AESTHETIC: 10,
  LABOR: 15,
};

/**
 * The last value counts back from today in Shanghai, so 40 means awarded forty days before the
 * sample is made.
 */
const HONOURS: [title: string, level: HonorLevel, issuer: string | null, daysAgo: number][] = [
  ['学习之星', 'CLASS', null, 40],
  ['科技节创意小车一等奖', 'SCHOOL', '学校科技节组委会', 13],
  ['数学单科之星', 'SCHOOL', '初二年级组', 48],
  ['中学生机器人挑战赛二等奖', 'CITY', '市青少年科技中心', 68],
  ['秋季运动会 800 米第三名', 'SCHOOL', '体育组', 75],
  ['经典诵读优秀奖', 'DISTRICT', '区教育局', 90],
  ['文明值日小组', 'CLASS', null, 26],
];

const KEYWORDS = '细心 乐于助人 爱提问 话不多 动手能力强 容易着急 写字好看 篮球 画画 有主见'.split(' ');

const COMMENTS = [
  '这学期你上课举手的次数多了，说得也越来越完整。作业本干净，错题改得认真。下学期试着把想法写下来，再讲给同桌听。',
  '你是班里第一个发现讲台没擦的人，也总记得关灯。学习上再稳一点：周末先做最难的那一科，你会轻松很多。',
  '期中以后你每天早到十分钟背单词，进步大家都看见了。希望你把这份坚持也带到体育锻炼里。',
  '你待人真诚，同学有事愿意找你商量。数学计算还容易着急，做完先别交，回头看一遍。',
  '你画的黑板报让教室亮了起来。课堂上再专心一些，有不懂的当天就来问，老师一直在。',
];

/** What teachers keep of their students in the last weeks of a term: a third of the comments is written. */
export async function sampleStudentProfile(db: Db, _people: SamplePeople, _classIds: string[]) {
  for (const [seed, sampleClass] of (await readSampleClasses(db)).entries())
    await sampleClassFiles(db, sampleClass, seed);
}

async function sampleClassFiles(db: Db, { classId, teacherId, studentIds }: SampleClass, seed: number) {
  const draw = drawer(seed + 8);
  const today = shanghaiToday();
  await db
    .insert(growthTargets)
    .values(Object.entries(TARGETS).map(([dimensionKey, targetValue]) => ({ classId, dimensionKey, targetValue })));
  // Each honour is drawn for each student on its own at 15 percent, so a student may hold several
  // or none.
  const honours = studentIds.flatMap((studentId) =>
    HONOURS.filter(() => draw.chance(0.15)).map(([title, level, issuer, daysAgo]) => ({
      ...{ studentId, title, level, issuer },
      awardedOn: addCalendarDays(today, -daysAgo),
    })),
  );
  const keywords = studentIds.flatMap((studentId) =>
    KEYWORDS.filter(() => draw.chance(0.12)).map((keyword) => ({ studentId, keyword })),
  );
  // The first third of the students in list order get a comment, rounded down: of 10 students 3
  // do, of 2 none. Places 0, 3, 6 and so on are published, the rest stay drafts, so 3 comments
  // give 1 published and 2 drafts.
  const comments = studentIds.slice(0, Math.floor(studentIds.length / 3)).map((studentId, place) => {
    const isFinal = place % 3 === 0;
    return {
      ...{ classId, studentId, ...commentTermOf() },
      body: draw.pick(COMMENTS),
      status: isFinal ? ('PUBLISHED' as const) : ('DRAFT' as const),
      publishedAt: isFinal ? new Date() : null,
      updatedBy: teacherId,
    };
  });
  // Drizzle throws on an insert without values, and a small class may well draw nothing.
  if (honours.length > 0) await db.insert(studentHonours).values(honours);
  if (keywords.length > 0) await db.insert(studentKeywords).values(keywords);
  if (comments.length > 0) await db.insert(termComments).values(comments);
}
