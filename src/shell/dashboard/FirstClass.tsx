/*
 * Greets a teacher who has no class and offers one button for the dialog that creates one; when
 * that reports success, the page is loaded anew at the workbench instead of the state being
 * updated in place.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Yabao } from '#core/kit/Yabao.tsx';
import { lazy } from '#core/lazy.tsx';
import { useSession } from '#core/session/session.ts';

/**
 * The dialog's code is imported apart from this page. It is rendered only while creating is true,
 * so closing it also unmounts it.
 */
const CreateClassDialog = lazy(async () => (await import('#roster/parts/CreateClassDialog.tsx')).CreateClassDialog);

/** Where a teacher without a class begins. */
export default function FirstClass() {
  const { session } = useSession();
  const [creating, setCreating] = useState(false);
  return (
    <PageShell title={`你好，${session?.displayName || '老师'}`} description="创建一个班级，开始今天的工作。">
      <StatusPanel
        illustration={<Yabao mood="smile" />}
        title="从第一个班级开始"
        description="班级建好以后，名册、考勤和课表都围绕它展开。"
        action={
          <Button onClick={() => setCreating(true)}>
            <Plus />
            新建班级
          </Button>
        }
      />
      {creating ? (
        // The frame and the selection know the new class after a fresh start.
        <CreateClassDialog open onOpenChange={setCreating} onCreated={() => window.location.replace('/workbench/')} />
      ) : null}
    </PageShell>
  );
}
