/** The two texts that phones get; clouds know them as templates. */
export type TextMessage = { to: string; kind: 'CODE'; code: string } | { to: string; kind: 'FORMER_PHONE' };

export const CODE_MINUTES = 5;

export const wordsOf = (message: TextMessage) =>
  message.kind === 'CODE'
    ? `验证码 ${message.code}，${CODE_MINUTES} 分钟内有效，不要告诉他人。`
    : '你的课岚网账号不再使用这个手机号登录。如果不是你本人操作，请尽快修改密码并联系管理员。';

/** A provider's no, by its own code and words. */
export interface Refusal {
  code: unknown;
  words: unknown;
  /** This phone has got as many messages as the provider allows. */
  isLimitOfPhone?: boolean;
}
