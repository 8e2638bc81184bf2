import { PlatformFailure, type WorkChat } from './work-chat.ts';

const notYet = (): never => {
  throw new PlatformFailure('NOT_CONNECTED');
};

/** 飞书 */
export const feishu: WorkChat = {
  authorizeUrl: notYet,
  subjectOfAnswer: notYet,
  readDirectory: notYet,
};
