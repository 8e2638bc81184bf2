/*
 * Asks for confirmation before a position, a node or an annotation is deleted. The store is asked
 * for a reason against the deletion: a non-empty one is shown in the body and disables the button.
 * Otherwise `remove` sends the deletion through `change`, then closes the dialog and shows the
 * toast.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { toastSuccess } from '#core/toasts.tsx';
import { type CadreSelection, type CadreStore, cadreSelectionNodeId } from '../../../model/cadre/cadre-store.ts';
import { cadreDeleteBlockReason, deleteCadreSelection } from '../../../model/cadre/edit-cadre-store.ts';
import { EditError } from '../EditError.tsx';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

function nameOf({ initialNode, groups }: CadreStore, selection: CadreSelection): string {
  if (selection.kind === 'role') return selection.role;
  // The initial node may be absent, hence the optional access in the search. For an annotation on
  // a node labelled “学习部” the result is “学习部的注释”; a node that isn't found gives an empty label.
  const label = [initialNode, ...groups].find((node) => node?.id === cadreSelectionNodeId(selection))?.label ?? '';
  return selection.kind === 'annotation' ? `${label}的注释` : label;
}

export function RemoveDialog({ open, about: { selection } }: CadreDialogProps<'remove'>) {
  const { chart, close, change, isBusy } = useCadreWorkspace();
  // The check is skipped while the dialog is closed, so a selection that was just deleted isn't
  // examined again.
  const reason = open ? cadreDeleteBlockReason(chart.store, selection) : '';

  function remove() {
    // A refused edit returns early, which keeps the dialog open with `EditError` in its body.
    if (!change((store) => deleteCadreSelection(store, selection))) return;
    close('remove');
    toastSuccess('已删除');
  }

  return (
    <Dialog
      open={open}
      width="sm"
      onClose={() => close('remove')}
      title="删除确认"
      description={`删除“${nameOf(chart.store, selection)}”？此操作确认后保存到当前班级，历史任命记录和届次快照会保留。`}
      cancellable
      footer={
        <Button variant="danger" disabled={isBusy || reason !== ''} onClick={remove}>
          确认删除
        </Button>
      }
    >
      {reason ? (
        <p role="alert" className="text-bad text-small">
          {reason}
        </p>
      ) : (
        <EditError />
      )}
    </Dialog>
  );
}
