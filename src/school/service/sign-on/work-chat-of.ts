import type { Db } from '#service/database/db.ts';
import type { SsoProviderKind } from '../../contract/sign-on.ts';
import { dingtalk } from './dingtalk.ts';
import { feishu } from './feishu.ts';
import { localWorkChat } from './local-work-chat.ts';
import { wecom } from './wecom.ts';
import { PlatformFailure, type Tenant, type WorkChat } from './work-chat.ts';

const platforms: Partial<Record<SsoProviderKind, WorkChat>> = { WECOM: wecom, DINGTALK: dingtalk, LARK: feishu };

/** Who speaks for a school's platform: the stand-in, as long as somebody has written a directory for it, else itself. */
export async function workChatOf(db: Db, { issuerUrl, providerKind }: Tenant): Promise<WorkChat> {
  const workChat = (await localWorkChat(db, issuerUrl)) ?? platforms[providerKind];
  if (!workChat) throw new PlatformFailure('NOT_CONNECTED');
  return workChat;
}
