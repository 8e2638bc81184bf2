import { PlatformFailure, type WorkChat } from './work-chat.ts';

const notYet = (): never => {
  throw new PlatformFailure('NOT_CONNECTED');
};

/** 钉钉 */
export const dingtalk: WorkChat = {
  authorizeUrl: notYet,
  subjectOfAnswer: notYet,
  readDirectory: notYet,
};
