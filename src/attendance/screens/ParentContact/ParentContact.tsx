/*
 * Draws the page on which a class's parents are connected, choosing one of four bodies below a
 * header that stays the same. `usePageClass` supplies the list, the selection and the load state;
 * the header's select passes a choice back through `openClass`. A known class comes first, so an
 * error in a later load does not take its content away. Without one, the order is error with a
 * retry, skeleton while pending, and finally the panel for a load that succeeded but gave no
 * class.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { PageClassSelect } from '#roster/parts/PageClassSelect.tsx';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { ClassParents } from './ClassParents.tsx';

export default function ParentContact() {
  // The page keeps no selection of its own: `currentClass` decides the body, and `load` matters
  // only while that is empty.
  const { load, classes, currentClass, openClass } = usePageClass();
  return (
    <PageShell
      header={
        <PageHeader
          kicker="家校联系"
          title="班级家长接入"
          description="一次发起邀请，家长声明关系，班主任逐项确认。"
          actions={<PageClassSelect label="当前班级" classes={classes} current={currentClass} onChange={openClass} />}
        />
      }
    >
      {isGuestPreview() && (
        <p role="status" className="text-small max-md:px-4">
          当前为本地演示模式，页面只读，不会签发邀请或审核申请。
        </p>
      )}
      {currentClass ? (
        // What was made for one class goes with it: its link must never stand under another's name.
        <ClassParents key={currentClass.id} classId={currentClass.id} className={currentClass.name} />
      ) : load.isError ? (
        <StatusPanel
          tone="error"
          title="家长接入暂时无法读取"
          description={messageOf(load.error, '暂时无法读取班级')}
          action={
            <Button variant="secondary" onClick={() => load.refetch()}>
              重新读取
            </Button>
          }
        />
      ) : load.isPending ? (
        <section role="status" aria-label="正在读取班级家长接入" className="max-md:px-4">
          <ListSkeleton rows={5} />
        </section>
      ) : (
        <StatusPanel
          tone="permission"
          title="当前没有可管理的班级"
          description="请切换到有班级名册权限的工作身份后再管理家长接入。"
        />
      )}
    </PageShell>
  );
}
