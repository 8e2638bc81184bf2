/*
 * Turns a session's counters into the texts shown while it runs and at its end. Both views take
 * their quiet time and rate from the same calculation, so they agree apart from their special
 * cases for the first seconds. Time without measurement is left out of the rate and, if long
 * enough, explained in the note.
 */
import { clockText } from './clock-text.ts';
import type { Scene } from './scene.ts';
import type { Session } from './session.ts';

/** Shorter interruptions of the measuring are not worth a sentence. */
const WORTH_TELLING_SEC = 5;

export interface Report {
  title: string;
  effectiveQuiet: string;
  quietRate: string;
  interruptions: string;
  stage: string;
  note: string;
}

function stageAt(scene: Scene, growth: number): { index: number; label: string } {
  // A growth equal to a limit belongs to the next stage. Past the last limit the index is -1 and
  // the label empty.
  const index = scene.stages.findIndex(([limit]) => limit > growth);
  return { index, label: scene.stages[index]?.[1] ?? '' };
}

function quietFigures(session: Session): { elapsed: number; quiet: number; rate: number } {
  const elapsed = Math.min(session.elapsed, session.total);
  // Unmeasured time counts neither for nor against: 600 s with 120 s unheard are rated over 480 s.
  // The least value of 1 avoids a division by zero at the start.
  const measured = Math.max(1, elapsed - session.unmeasured);
  const quiet = Math.min(session.effQuiet, measured);
  return { elapsed, quiet, rate: Math.min(100, Math.round((quiet / measured) * 100)) };
}

/** The figures shown while the session runs. */
export function runningFigures(session: Session, scene: Scene): Omit<Report, 'title' | 'note'> & { left: string } {
  const { quiet, rate } = quietFigures(session);
  const stage = stageAt(scene, session.growth);
  return {
    left: clockText(Math.max(0, session.total - session.elapsed)),
    quietRate: session.judge ? `安静率 ${session.elapsed <= 3 ? 100 : rate}%` : '未做安静判定',
    effectiveQuiet: `有效安静 ${clockText(quiet)}`,
    interruptions: session.judge ? `中断 ${session.interruptions} 次` : '仅计时',
    stage: `${stage.label} · ${stage.index}/5`,
  };
}

/**
 * Ending early decides the title even when the session was not judged.
 */
export function endReport(session: Session, scene: Scene, early: boolean): Report {
  const { elapsed, quiet, rate } = quietFigures(session);
  const { judge, growth } = session;
  return {
    title: early ? '提前收束' : judge ? scene.endTitle(growth) : '这一程走完了',
    effectiveQuiet: clockText(quiet),
    quietRate: judge ? `${elapsed > 1 ? rate : 0}%` : '—',
    interruptions: judge ? `${session.interruptions} 次` : '—',
    stage: `${stageAt(scene, growth).label} ${Math.round(growth * 100)}%`,
    note: judge
      ? `全程 ${clockText(elapsed)}，其中 ${clockText(quiet)} 判定为安静；${scene.grownNote(growth)}。${unmeasuredNote(session)}`
      : '本次没有麦克风数据，安静率与中断次数不作判定，上面的时长只是计时结果。',
  };
}

function unmeasuredNote({ unmeasured, unheard }: Session): string {
  // The unmeasured total includes the unheard time, so the rest is put down to the background.
  const reasons: [number, string][] = [
    [unmeasured - unheard, '页面在后台'],
    [unheard, '麦克风中断'],
  ];
  return reasons
    .filter(([seconds]) => seconds > WORTH_TELLING_SEC)
    .map(([seconds, reason]) => `其中 ${clockText(seconds)} ${reason}、没有测量，这段不参与判定。`)
    .join('');
}
