const SECOND = 1000;
const MINUTE = 60 * SECOND;
const DAY = 24 * 60 * MINUTE;

/** How long a new announcement calls for attention before it takes its turn among the others. */
const ATTENTION = { NORMAL: 30 * SECOND, IMPORTANT: MINUTE, SUPER: MINUTE };

/**
 * When the screen first had each announcement. New is what was written within a day, or since it last showed its class:
 * it may have been off for the holidays. One that has stood elsewhere for long is nothing new on a display that has just
 * been paired.
 */
export function noteSeen(seen, announcements, now, lastShownAt = now) {
  const newSince = Math.min(now - DAY, lastShownAt);
  const isNew = ({ createdAt }) => Date.parse(createdAt) > newSince;
  return Object.fromEntries(announcements.map((one) => [one.id, seen[one.id] ?? (isNew(one) ? now : 0)]));
}

/**
 * Where the announcements stand, newest first: `full` covers the screen, `stage` is its middle, where a pinned one stays
 * and the others take turns, `turn` after `turn`; `foot` the line below. Null where there is none.
 */
export function placeAnnouncements(announcements, seen, now, turn = 0) {
  const pinnedFor = ({ pinDurationMinutes }) => pinDurationMinutes * MINUTE;
  const age = ({ id }) => now - (seen[id] ?? now);
  const isPinned = (one) => age(one) < pinnedFor(one);
  const isCalling = (one) => !isPinned(one) && age(one) < pinnedFor(one) + ATTENTION[one.priority];

  const full = announcements.find((one) => one.priority === 'SUPER' && isCalling(one)) ?? null;
  const pinned = announcements.find(isPinned);
  const foot = announcements.find((one) => one.priority !== 'SUPER' && isCalling(one)) ?? null;
  const others = announcements.filter((one) => one !== foot);
  const inTurn = others.length > 0 ? others : announcements;
  const stage = pinned ?? inTurn[turn % inTurn.length] ?? null;
  return { full, stage, foot };
}
