import type { CheckinTask } from '../contract/checkin.ts';

/** Marks an ordinary task as a chain check-in: the whole class confirms something, one after the other. */
export const chainCheckinMarker = '[接龙打卡]';

export const isChainCheckinTask = ({ description }: Pick<CheckinTask, 'description'>) =>
  description.includes(chainCheckinMarker);

/** What the teacher wrote. */
export const descriptionOf = ({ description }: Pick<CheckinTask, 'description'>) =>
  description.replace(chainCheckinMarker, '').trim();
