/*
 * Fills one class with made-up follow-ups in different states, some still open and some finished.
 * The loop goes through a fixed list whose times are day offsets, turns them into dates relative
 * to the moment it runs, and writes one follow-up, then its student links, then its history. The
 * follow-up must go in first because the other two inserts carry its id. Status, reminder mark and
 * timestamps are not stored in the list but derived from the offsets and steps.
 */
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { SampleMember } from '../sample.ts';
import { type EventPayload, type EventType, followupEvents, followupStudents, followups } from './tables.ts';

const DAY_MS = 86_400_000;

/**
 * Days count back from the moment of the run, so 0 is now and 6 is six days earlier.
 */
type Step = [daysAgo: number, type: EventType, payload?: EventPayload];

interface SampleFollowup {
  /** Places in the class's list. */
  about: number[];
  description: string;
  tag: string | null;
  /**
   * Days from today, negative once past; null leaves the follow-up without a due date.
   */
  dueIn: number | null;
  isShared?: true;
  /** The latest last. */
  steps?: Step[];
}

/**
 * Used for entries without steps: made yesterday and still in progress.
 */
const JUST_MADE: Step[] = [[1, 'CREATED']];

/**
 * Places count from zero and the highest one used is 34, so the member list passed in needs at
 * least 35 entries.
 */
const FOLLOWUPS: SampleFollowup[] = [
  {
    about: [5],
    description: '数学作业连续三次没交，约好每天放学前到办公室补。先看两天，再和家长通话。',
    tag: '作业跟进',
    dueIn: -2,
    steps: [
      [6, 'CREATED'],
      [4, 'NOTE', { note: '补交了周二、周三两次，周四那次说落在家里。' }],
      [2, 'REMINDED'],
      [1, 'OVERDUE_REMINDER'],
    ],
  },
  {
    about: [11],
    description: '和妈妈约了电话，聊一聊晚上手机的事。',
    tag: '家校沟通',
    dueIn: 0,
    steps: [
      [3, 'CREATED'],
      [0, 'REMINDED'],
    ],
  },
  {
    about: [17, 22, 30],
    description: '黑板报小组缺一名会排版的同学，问问隔壁组愿不愿意换人。',
    tag: null,
    dueIn: 0,
    isShared: true,
  },
  {
    about: [8],
    description: '转学来的第二周，看看午饭和谁一起吃，课间有没有人说话。',
    tag: '学生谈话',
    dueIn: 3,
    isShared: true,
    steps: [
      [8, 'CREATED'],
      [3, 'NOTE', { note: '加入了篮球社，和同桌一起来的。' }],
    ],
  },
  { about: [26], description: '英语演讲稿改第二遍。', tag: '作业跟进', dueIn: 6 },
  { about: [33, 34], description: '值日时起了争执，等两个人都冷静了再谈一次。', tag: '学生事件', dueIn: null },
  {
    about: [2],
    description: '眼镜度数不够，提醒家长配新的，先换到第二排。',
    tag: '家校沟通',
    dueIn: -9,
    steps: [
      [20, 'CREATED'],
      [9, 'COMPLETED', { summary: '周末配好了，座位不用再换。' }],
    ],
  },
  {
    about: [14],
    description: '运动会脚踝扭伤，体育课请假两周。',
    tag: '学生事件',
    dueIn: -4,
    isShared: true,
    steps: [
      [18, 'CREATED'],
      [4, 'COMPLETED', { summary: '医生说可以慢跑了，已告诉体育老师。' }],
    ],
  },
];

/** What a homeroom teacher keeps in view: overdue, for today, for later and done. */
export async function sampleFollowups(db: Db, classId: string, createdBy: number, members: SampleMember[]) {
  const today = shanghaiToday();
  const ago = (days: number) => new Date(Date.now() - days * DAY_MS);
  for (const { about, dueIn, isShared = false, steps = JUST_MADE, ...texts } of FOLLOWUPS) {
    // The first step gives only its day, the last one is kept whole. Steps starting at 20 and
    // ending with a COMPLETED at 9 give a row created 20 days ago, and updated and closed 9 days
    // ago.
    const [first, last] = [steps[0]?.[0] ?? 0, steps.at(-1)];
    const isDone = last?.[1] === 'COMPLETED';
    // The mark follows the due day alone: -2 gives OVERDUE, 0 gives DUE, 3 or null gives null. It
    // keeps remindOfFollowups from telling the teacher again what the sample history already shows
    // as told.
    const followupId = await insertRow(db, followups, {
      ...texts,
      classId,
      createdBy,
      isShared,
      dueDate: dueIn === null ? null : addCalendarDays(today, dueIn),
      status: isDone ? 'DONE' : 'IN_PROGRESS',
      reminded: dueIn === null || dueIn > 0 ? null : dueIn < 0 ? 'OVERDUE' : 'DUE',
      createdAt: ago(first),
      updatedAt: ago(last?.[0] ?? 0),
      closedAt: isDone ? ago(last[0]) : null,
    });
    // Linked as of the first step, so later notes pass the linkedAt condition in
    // readStudentFollowups.
    const linkedAt = ago(first);
    await db
      .insert(followupStudents)
      .values(
        about.map((place, position) => ({ followupId, position, studentId: members[place]?.id as string, linkedAt })),
      );
    // Reminders have no actor, just as remind writes them without one.
    await db.insert(followupEvents).values(
      steps.map(([days, type, payload]) => ({
        followupId,
        type,
        payload,
        actorId: type === 'REMINDED' || type === 'OVERDUE_REMINDER' ? null : createdBy,
        createdAt: ago(days),
      })),
    );
  }
}
