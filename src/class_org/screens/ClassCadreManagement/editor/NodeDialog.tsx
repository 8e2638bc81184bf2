/*
 * Offers two forms over the nodes of the chart. Renaming or annotating an existing node goes to a
 * form whose field types straight into the desk and saves by itself, so closing it can only finish
 * the work. The other actions go to a form that holds the name in its own state and touches the
 * chart once, on confirmation. Both take what they need from the workspace and close the same
 * 'node' dialog.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { type CadreNodeEdit, editCadreNode } from '../../../model/cadre/edit-cadre-store.ts';
import { EditError } from '../EditError.tsx';
import { AUTOSAVE_TEXTS, useCadreField } from '../use-cadre-field.ts';
import { type CadreDialogProps, useCadreWorkspace } from '../workspace.ts';

/**
 * One id serves both forms, since just one of them is rendered at a time.
 */
const FIELD_ID = 'cadre-node-draft';

/** Makes a node, or writes its name or note. */
export function NodeDialog({ open, about }: CadreDialogProps<'node'>) {
  const { action, nodeId } = about;
  const { store } = useCadreWorkspace().chart;
  // A null nodeId matches nothing, not even a missing initial node, whose id reads as undefined;
  // the label is then empty.
  const label = [store.initialNode, ...store.groups].find((node) => node?.id === nodeId)?.label ?? '';
  if (nodeId && (action === 'rename' || action === 'annotation')) {
    return <TextDialog open={open} nodeId={nodeId} part={action} label={label} />;
  }
  return <NewNodeDialog open={open} action={action} nodeId={nodeId} label={label} />;
}

function NewNodeDialog({
  open,
  action,
  nodeId,
  label,
}: {
  open: boolean;
  action: CadreNodeEdit;
  nodeId: string | null;
  label: string;
}) {
  const { change, close, selectNode, isLocked } = useCadreWorkspace();
  const [name, setName] = useState('');
  // The entries for 'rename' and 'annotation' complete the lookup, so that destructuring finds a
  // pair for any action; with a node id those two are shown by TextDialog instead.
  const [title, description] = {
    initial: ['初始节点', '填写名称后确认保存。'],
    child: ['下设子部门', `上级节点：${label}`],
    independent: ['独立部门', '独立部门不隶属于其他节点。'],
    rename: ['重命名', ''],
    annotation: ['添加注释', ''],
  }[action] as [string, string];

  function save() {
    // Made before the edit because change() answers only true or false: the id has to be known
    // here to select the new node afterwards.
    const id = randomUuidV4();
    // A blank name stops before the chart is touched. When change() answers false the dialog stays
    // open with the name still in it.
    if (!name.trim() || !change((store) => editCadreNode(store, action, nodeId, name, id))) return;
    selectNode(id);
    close('node');
    toastSuccess('架构已保存');
  }

  return (
    <Dialog
      open={open}
      width="sm"
      onClose={() => close('node')}
      onSubmit={save}
      title={title}
      description={description}
      cancellable
      footer={
        <Button type="submit" disabled={isLocked || !name.trim()}>
          确认
        </Button>
      }
    >
      <Field id={FIELD_ID} label="节点名称">
        <TextInput value={name} onChange={(event) => setName(event.target.value)} />
      </Field>
      <div className="mt-3">
        <EditError />
      </div>
    </Dialog>
  );
}

function TextDialog({
  open,
  nodeId,
  part,
  label,
}: {
  open: boolean;
  nodeId: string;
  part: 'rename' | 'annotation';
  label: string;
}) {
  const { desk, chart, close } = useCadreWorkspace();
  const field = useCadreField({ nodeId, part });
  // Keeps the label of the first render. The prop follows the store, so after an autosave the
  // description would otherwise quote the new name as the one being changed.
  const [former] = useState(label);
  const isName = part === 'rename';

  // Submitting and closing both come here, so there is no way to discard. When flush() answers
  // false the dialog stays open for a correction.
  function finish() {
    if (!desk.flush()) return;
    desk.leave({ nodeId, part });
    close('node');
  }

  return (
    <Dialog
      open={open}
      width="sm"
      onClose={finish}
      onSubmit={finish}
      title={isName ? '重命名' : '添加注释'}
      description={
        isName
          ? `修改“${former}”后停顿 500 毫秒即自动保存。`
          : `为“${former}”补充说明；停顿 500 毫秒后自动保存，清空可移除注释。`
      }
      footer={<Button type="submit">完成</Button>}
    >
      <Field id={FIELD_ID} label={isName ? '节点名称' : '注释内容'}>
        {isName ? <TextInput {...field} /> : <Textarea rows={5} {...field} />}
      </Field>
      <p role="status" className="mt-2 text-ink-3 text-note">
        {AUTOSAVE_TEXTS[chart.autosave]}
      </p>
      <EditError />
    </Dialog>
  );
}
