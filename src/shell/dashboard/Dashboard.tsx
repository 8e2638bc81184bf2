import { Plus } from 'lucide-react';
import { lazy, Suspense, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { ListRow } from '#core/kit/Table.tsx';
import { Yabao } from '#core/kit/Yabao.tsx';
import { Loaded, useLoad } from '#core/load.tsx';
import { useSession } from '#core/session/session.ts';
import { type ClassRecord, listWorkspaceClasses } from '#core/workspace-classes.ts';
import { withClassId } from '../navigation/route-links.ts';

const CreateClassDialog = lazy(async () => ({
  default: (await import('#roster/parts/CreateClassDialog.tsx')).CreateClassDialog,
}));

/** Where a visit begins: the classes of the account, and the way to a new one. */
export default function Dashboard() {
  const { session } = useSession();
  const [creating, setCreating] = useState(false);
  const classes = useLoad(['dashboard', 'classes'], readClasses);
  const create = (
    <Button onClick={() => setCreating(true)}>
      <Plus />
      新建班级
    </Button>
  );
  return (
    <PageShell
      header={
        <PageHeader
          title={session?.displayName ? `你好，${session.displayName}` : '你好，老师'}
          description="选择一个班级开始今天的工作。"
          actions={classes.data?.length ? create : null}
        />
      }
    >
      <Loaded
        load={classes}
        name="班级"
        empty={
          <StatusPanel
            illustration={<Yabao mood="smile" />}
            title="从第一个班级开始"
            description="班级建好以后，名册、考勤和课表都围绕它展开。"
            action={create}
          />
        }
      >
        {(records) => <ClassSheet classes={records} />}
      </Loaded>
      {creating ? (
        <Suspense>
          {/* The frame and the selection know the new class after a fresh start. */}
          <CreateClassDialog open onOpenChange={setCreating} onCreated={() => window.location.replace('/workbench/')} />
        </Suspense>
      ) : null}
    </PageShell>
  );
}

async function readClasses(signal: AbortSignal): Promise<readonly ClassRecord[]> {
  const result = await listWorkspaceClasses(signal);
  if (result.kind !== 'ready') throw Object.assign(new Error(result.message), { status: result.httpStatus });
  return result.classes;
}

function ClassSheet({ classes }: { classes: readonly ClassRecord[] }) {
  return (
    <Sheet>
      <SheetHead title="我的班级" count={`${classes.length} 个`} />
      <div className="border-line border-t">
        {classes.map((record) => (
          <ListRow
            key={record.id}
            title={record.name}
            note={record.type === 'CLUB' ? '流动班' : '行政班'}
            to={withClassId('/class/roster', record.id)}
          >
            <span className="text-small">{record.studentCount} 名学生</span>
          </ListRow>
        ))}
      </div>
    </Sheet>
  );
}
