/*
 * Builds the page for term comments around one class and one term. Rights, classes and the term
 * are read first; until rights and classes have answered, placeholders stand in, and without
 * rights a panel replaces the page. ClassComments then gets the class, the term and whether this
 * teacher may write. A page without a class shows either the loading error or a hint to create
 * one.
 */
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Skeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { hasStatus } from '#core/request/errors.ts';
import { useMayGivePoints } from '#growth/parts/use-may-give-points.ts';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { useClassRights } from '#roster/parts/use-class-rights.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { ClassComments } from './ClassComments.tsx';
import { useShownTerm } from './use-shown-term.ts';

export default function TermComments() {
  const rights = useMayGivePoints();
  const { load: classesLoad, classes, currentClass, openClass } = usePageClass();
  const { term, isNamed, openings, typeTerm } = useShownTerm();
  // Called even while no class is chosen, because hooks may not be skipped. Only a plain `false`
  // from `may` makes a reader below; any other answer leaves the decision to rights.data.
  const may = useClassRights(currentClass?.id ?? '');

  if (rights.isPending || classesLoad.isPending) {
    return (
      <div role="status" aria-label="正在加载期末评语" className="flex flex-col gap-4">
        <Skeleton className="h-14 rounded-sheet!" />
        <Skeleton className="h-72 rounded-sheet!" />
      </div>
    );
  }
  // A value of `false` passes this line: the page opens, but mayWrite is false.
  if (rights.data === undefined) return <NoAccess isForbidden={hasStatus(rights.error, 401, 403)} />;

  // Who leads one class may only read the comments of another. Those who keep its records write them.
  const isReader = may('MEMBER_MANAGE') === false;
  // The key joins class and openings, so a change of either mounts ClassComments afresh and drops
  // its state. Typing a term leaves openings as it is, and the state stays.
  return (
    <PageShell
      header={
        <PageHeader
          kicker="成长"
          title="期末评语"
          description="结合行为记录与学生档案素材撰写学期评语；定稿后修改需填写更正原因并留痕。"
          actions={<PageClassSelect label="班级" classes={classes} current={currentClass} onChange={openClass} />}
        />
      }
    >
      {isReader && <p className="text-small max-md:px-4">评语由班主任或学校管理员撰写。</p>}
      {currentClass ? (
        <ClassComments
          key={`${currentClass.id} ${openings}`}
          classId={currentClass.id}
          term={term}
          isNamed={isNamed}
          onTermChange={typeTerm}
          mayWrite={!isReader && rights.data}
        />
      ) : (
        <StatusPanel
          tone={classesLoad.isError ? 'error' : 'empty'}
          title={classesLoad.isError ? '暂时无法读取班级信息' : '还没有班级'}
          description={classesLoad.isError ? classesLoad.error.message : '先创建班级并导入学生，再撰写期末评语。'}
        />
      )}
    </PageShell>
  );
}

/**
 * A refusal needs an administrator, any other failure only patience, hence two panels.
 */
function NoAccess({ isForbidden }: { isForbidden: boolean }) {
  return isForbidden ? (
    <StatusPanel
      tone="permission"
      title="暂无期末评语访问权限"
      description="当前账号缺少日常表现读取权限（points.read）。请联系组织管理员开通后重试。"
    />
  ) : (
    <StatusPanel tone="error" title="期末评语暂时不可用" description="日常工作服务暂时不可用，请稍后重试。" />
  );
}
