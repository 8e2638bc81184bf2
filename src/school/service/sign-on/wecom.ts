import { PlatformFailure, type WorkChat } from './work-chat.ts';

const notYet = (): never => {
  throw new PlatformFailure('NOT_CONNECTED');
};

/** 企业微信 */
export const wecom: WorkChat = {
  authorizeUrl: notYet,
  personOfAnswer: notYet,
  readDirectory: notYet,
};
