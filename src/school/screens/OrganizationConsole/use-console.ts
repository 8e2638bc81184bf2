import { useEffect, useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { administersSchool, useSession } from '#core/session/session.ts';
import { listOrganizationMembers } from '../../client/organization-api.ts';
import { isAdmin } from '../../model/members.ts';
import { useSchoolFoundation } from '../../parts/use-school-foundation.ts';

export type Console = ReturnType<typeof useConsole>;

/** What all sections of the console share: the school's records, its members, and one line for what happened last. */
export function useConsole() {
  const context = useSession();
  const { session, schoolContext, refreshSession } = context;
  const organization = schoolContext?.organization;
  const [said, setSaid] = useState('');

  const foundation = useSchoolFoundation(!isDemoBuild);
  const bundle = foundation.isError ? undefined : foundation.data;
  const failure = foundation.isError && !foundation.isFetching;
  const membersLoad = useLoad(
    ['school-members', organization?.id],
    () => listOrganizationMembers(organization?.id ?? ''),
    !isDemoBuild && Boolean(organization),
  );

  // What she may do was read when the workbench opened; since then it may have changed, here or elsewhere.
  const self = membersLoad.data?.members.find(({ userId }) => userId === session?.publicId);
  const canManage = !isDemoBuild && administersSchool(context);
  const isOutdated = self !== undefined && isAdmin(self) !== canManage;
  useEffect(() => {
    if (isOutdated) void refreshSession();
  }, [isOutdated, refreshSession]);

  /** Whether it succeeded; if not, its own message stands in the line. */
  async function reload(): Promise<boolean> {
    setSaid('');
    return isDemoBuild || !(await foundation.refetch()).isError;
  }

  function message() {
    if (isDemoBuild) return '开发预览：组织数据为模拟数据。';
    if (said) return said;
    if (failure) return messageOf(foundation.error, '暂时无法读取组织底座');
    return foundation.isFetching && !foundation.data ? '正在读取组织底座…' : '';
  }

  return {
    organization,
    schoolContext,
    canManage,
    bundle,
    isLoading: foundation.isFetching,
    reload,
    members: {
      list: membersLoad.data?.members ?? [],
      activeTeacherCount: membersLoad.data?.activeTeacherCount ?? 0,
      isLoading: membersLoad.isFetching,
      error: membersLoad.isError && !membersLoad.isFetching ? messageOf(membersLoad.error, '无法加载成员列表') : '',
      reload: membersLoad.refetch,
    },
    message: message(),
    say: setSaid,
  };
}
