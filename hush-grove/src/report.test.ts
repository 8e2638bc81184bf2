/*
 * Plays whole sessions on a simulated clock and compares the figures and sentences they end with.
 * Each case chains stretches of quiet, noise, gaps and microphone loss, which are fed frame by
 * frame through the session's own functions, and then asks for a report. The later tests look at
 * the clock, a start part-way and the rules around gaps.
 */
import { expect, it } from 'vitest';
import { endReport, runningFigures } from './report.ts';
import type { Scene } from './scene.ts';
import { beginRun, judgeFrame, newSession, passTime, type Session } from './session.ts';

/**
 * Only what the reports read. A growth below 0.5 is in the first stage, and from 0.5 up to 2 in
 * the second.
 */
const scene = {
  stages: [
    [0.5, '萌芽'],
    [2, '成林'],
  ],
  endTitle: () => '林子长成了',
  grownNote: () => '长出 3 棵树',
} as unknown as Scene;

const MINUTE = 60;
/**
 * An eighth of a second is exact in binary, so thousands of frames add up without rounding.
 */
const FRAME = 0.125;

/** A session on a clock that the test moves. */
class Evening {
  now = 1_000_000;
  session: Session;

  constructor(minutes: number, judge = true, growth = 0) {
    // The judge flag is set over the one from newSession, so a case can run without a verdict on
    // noise.
    this.session = { ...newSession(minutes, growth), judge };
    beginRun(this.session, this.now);
  }

  sit(seconds: number, over = false, heard = true) {
    for (let t = 0; t < seconds; t += FRAME) this.frame(FRAME, over, heard);
    return this;
  }

  /** One frame that comes `seconds` after the one before. */
  frame(seconds: number, over = false, heard = true) {
    this.now += seconds * 1000;
    // Time has to pass first, as its result is what the frame is judged by.
    judgeFrame(this.session, passTime(this.session, this.now), over, heard);
    return this;
  }

  report(early = false) {
    return endReport(this.session, scene, early);
  }
}

const BACKGROUND = '页面在后台、没有测量，这段不参与判定。';
const MICROPHONE = '麦克风中断、没有测量，这段不参与判定。';

// In the noisy case 600 s lose 60 s of noise and the 5 s of quiet that end the pause. That leaves
// 535 s, or 08:55, and 535 / 600 gives 89%. With the microphone out for 120 s the divisor shrinks
// as well: 480 of 480 s is 100%.
it.each([
  [
    'a quiet session',
    new Evening(10).sit(10 * MINUTE).report(),
    { title: '林子长成了', effectiveQuiet: '10:00', quietRate: '100%', interruptions: '0 次', stage: '成林 100%' },
    '全程 10:00，其中 10:00 判定为安静；长出 3 棵树。',
  ],
  [
    'noise counts against it',
    new Evening(10)
      .sit(5 * MINUTE)
      .sit(60, true)
      .sit(5)
      .sit(235)
      .report(),
    { effectiveQuiet: '08:55', quietRate: '89%', interruptions: '1 次', stage: '成林 89%' },
    '全程 10:00，其中 08:55 判定为安静；长出 3 棵树。',
  ],
  [
    'ended early',
    new Evening(40).sit(10 * MINUTE).report(true),
    { title: '提前收束', effectiveQuiet: '10:00', quietRate: '100%', stage: '萌芽 25%' },
    '全程 10:00，其中 10:00 判定为安静；长出 3 棵树。',
  ],
  ['ended within its first second', new Evening(40).sit(1).report(true), { quietRate: '0%' }, undefined],
  [
    'hidden for a while',
    new Evening(40)
      .sit(10 * MINUTE)
      .frame(20 * MINUTE)
      .sit(10 * MINUTE)
      .report(),
    { effectiveQuiet: '20:00', quietRate: '100%' },
    `全程 40:00，其中 20:00 判定为安静；长出 3 棵树。其中 20:00 ${BACKGROUND}`,
  ],
  [
    'hidden past its end',
    new Evening(40)
      .sit(30 * MINUTE)
      .frame(45 * MINUTE)
      .report(),
    { effectiveQuiet: '30:00', quietRate: '100%' },
    `全程 40:00，其中 30:00 判定为安静；长出 3 棵树。其中 10:00 ${BACKGROUND}`,
  ],
  [
    'hidden too briefly to mention',
    new Evening(1).sit(30).frame(4).sit(26).report(),
    { effectiveQuiet: '00:56', quietRate: '100%' },
    '全程 01:00，其中 00:56 判定为安静；长出 3 棵树。',
  ],
  [
    'the microphone fell out',
    new Evening(10)
      .sit(5 * MINUTE)
      .sit(2 * MINUTE, false, false)
      .sit(3 * MINUTE)
      .report(),
    { effectiveQuiet: '08:00', quietRate: '100%', stage: '成林 80%' },
    `全程 10:00，其中 08:00 判定为安静；长出 3 棵树。其中 02:00 ${MICROPHONE}`,
  ],
  [
    'not judged',
    new Evening(1, false).sit(60).report(),
    { title: '这一程走完了', effectiveQuiet: '01:00', quietRate: '—', interruptions: '—' },
    '本次没有麦克风数据，安静率与中断次数不作判定，上面的时长只是计时结果。',
  ],
])('reports: %s', (_case, report, figures, note) => {
  // Compares only the figures a case names; a case without a note leaves the note unchecked.
  expect(report).toMatchObject({ ...figures, ...(note && { note }) });
});

it('is not lengthened by a computer clock that is set back', () => {
  const evening = new Evening(10).sit(60);
  evening.now -= 3600 * 1000;
  evening.sit(60);
  // Zero digits allow just under half a second of difference, which leaves room for the single
  // frame that spans the jump.
  expect(evening.session.elapsed).toBeCloseTo(120, 0);
  expect(runningFigures(evening.session, scene).left).toBe('08:00');
});

it('begins part-way with figures that agree', () => {
  // Half of 40 minutes is already behind it, and a growth of exactly 0.5 belongs to the second
  // stage, hence index 1.
  const { session } = new Evening(40, true, 0.5).frame(0);
  expect(runningFigures(session, scene)).toEqual({
    left: '20:00',
    quietRate: '安静率 100%',
    effectiveQuiet: '有效安静 20:00',
    interruptions: '中断 0 次',
    stage: '成林 · 1/5',
  });
});

it('needs 5 s of new quiet after a gap in a pause', () => {
  // The quiet adds up to 10.375 s, but the stretch after the gap is 4.875 s, one frame short of
  // the 5 s needed.
  const { session } = new Evening(10).sit(8, true).sit(4).frame(1.5).sit(4.875);
  expect(session).toMatchObject({ paused: true, interruptions: 1 });
});

it('cannot complete an interruption by a gap or a dead microphone', () => {
  // Each stretch of noise stays 1 s short of the 8 s that make an interruption; 7 + 7 must not be
  // added up across the break.
  expect(new Evening(10).sit(7, true).frame(2, true).sit(7, true).session.interruptions).toBe(0);
  expect(new Evening(10).sit(7, true).sit(2, true, false).sit(7, true).session.interruptions).toBe(0);
});
