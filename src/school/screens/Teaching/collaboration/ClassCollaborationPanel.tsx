import { type ReactNode, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { getCollaborationInvitation } from '../../../client/teacher-collaboration.ts';
import type { useSchoolFoundation } from '../../../parts/use-school-foundation.ts';
import { CollaborationWorkbench } from './CollaborationWorkbench.tsx';
import { InvitationCard } from './InvitationCard.tsx';

const TITLE = '教师协作';

export interface CollaborationProps {
  /** Leads to the other view of the page. */
  viewSwitch: ReactNode;
  foundation: ReturnType<typeof useSchoolFoundation>;
}

/** What the address says when the page opens; later it is not asked again. */
function readAddress() {
  const query = new URLSearchParams(location.search);
  return {
    invitationId: query.get('invitation') ?? '',
    // A link copied out of a chat may have further words attached.
    token: (query.get('invitation_token') || query.get('token') || '').replace(/[^\w-].*$/s, ''),
    classId: query.get('classId'),
  };
}

/** Colleagues of one class. Who comes by a link decides first whether to join. */
export function ClassCollaborationPanel({ viewSwitch, foundation }: CollaborationProps) {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const [address] = useState(readAddress);
  /** What came of the invitation; null until it is answered. */
  const [answered, setAnswered] = useState(address.invitationId ? null : '');

  if (isDemoBuild) {
    return (
      <PageShell header={<PageHeader title={TITLE} actions={viewSwitch} />}>
        <StatusPanel
          title="教师协作功能预览"
          description="真实班级协作需要登录后由服务端返回班级授权范围。预览不会创建邀请或成员记录。"
        />
      </PageShell>
    );
  }
  if (answered === null) {
    return (
      <PageShell header={<PageHeader title={TITLE} />}>
        <ReceivedInvitation
          {...address}
          onAnswered={(notice) => {
            navigate(pathname, { replace: true });
            setAnswered(notice);
          }}
        />
      </PageShell>
    );
  }
  return (
    <CollaborationWorkbench
      viewSwitch={viewSwitch}
      foundation={foundation}
      startClassId={address.classId}
      startNotice={answered}
    />
  );
}

function ReceivedInvitation({
  invitationId,
  token,
  onAnswered,
}: {
  invitationId: string;
  token: string;
  onAnswered: (notice: string) => void;
}) {
  const load = useLoad(['collaboration-invitation', invitationId], (signal) =>
    getCollaborationInvitation(invitationId, token, signal),
  );
  if (load.data) return <InvitationCard invitation={load.data} token={token} onAnswered={onAnswered} />;
  if (load.isPending) return <StatusPanel tone="loading" title="正在读取协作邀请" />;
  return (
    <StatusPanel
      tone="error"
      title="协作邀请暂时无法读取"
      description={messageOf(load.error, '协作邀请暂时无法读取')}
    />
  );
}
