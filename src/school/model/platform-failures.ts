/**
 * Why a school's enterprise platform didn't do what it was asked, and what its administrators can do about it. Runs keep
 * the code: it stays what it is.
 */
const PLATFORM_FAILURES = {
  CONNECTION_LOST: '与平台的连接中断，请稍后重试',
  PLATFORM_BUSY: '平台繁忙，请稍后重试',
  TOO_OFTEN: '平台暂时限制了请求次数，请一小时后重试',
  QUOTA_SPENT: '学校本月在平台上的接口调用次数已用完，请下月重试，或在平台上购买更多次数',
  SECRET_WRONG: '平台不认可应用的密钥，它可能已重置，请用现在的密钥重新添加认证源',
  DIRECTORY_SECRET_WRONG: '平台不认可通讯录专用密钥，请在“配置”中重新填写',
  SECRET_LOST: '认证源的密钥已无法读取，请重新添加认证源',
  TENANT_WRONG: '平台上没有这个企业标识，请核对后重新添加认证源',
  APP_UNAVAILABLE: '应用在平台上没有发布或已停用，请在平台后台启用它',
  RANGE_TOO_SMALL: '应用看不到整个通讯录，请在平台后台把它的可见范围（钉钉和飞书：通讯录权限范围）设为全校',
  RIGHT_MISSING: '应用缺少读取通讯录的权限，请在平台后台开通',
  ADDRESS_NOT_ALLOWED: '平台不接受课岚网服务器的 IP 地址，请把它加入应用的“企业可信IP”',
  REFUSED: '平台拒绝了请求，可以在它的开发文档中按错误码查找原因',
  EMPTY_DIRECTORY: '外部通讯录中没有成员，请检查应用的可见范围',
  INVALID_DIRECTORY: '外部通讯录的内容不完整，请稍后重试',
  NOT_CONNECTED: '课岚网还没有与这个平台接通',
  PULL_FAILED: '通讯录没有读取成功，请稍后重试',
} as const;
export type PlatformFailureCode = keyof typeof PLATFORM_FAILURES;

/** `detail` is what the platform named: the address that it saw, the right that is missing. */
export function platformFailureText(code: string, detail?: string | null): string {
  const words = PLATFORM_FAILURES[code as PlatformFailureCode] ?? PLATFORM_FAILURES.PULL_FAILED;
  return detail ? `${words}（${detail}）` : words;
}
