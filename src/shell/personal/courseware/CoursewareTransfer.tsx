/*
 * Lays the upload sheet beside the list, either as a page of its own or, when embedded, without
 * the page frame.
 */
import { PageShell } from '#core/kit/PageShell.tsx';
import { CoursewareList } from './CoursewareList.tsx';
import { UploadSheet } from './UploadSheet.tsx';
import { isClosed, useCourseware } from './use-courseware.ts';

export default function CoursewareTransfer({ embedded = false }: { embedded?: boolean }) {
  if (embedded) return <CoursewareTransferPanel />;
  return (
    <PageShell title="课件传递" description="在电脑与手机之间快速互传课件和课堂资料。">
      <CoursewareTransferPanel />
    </PageShell>
  );
}

/**
 * Reads the same courseware hook as the list, but only for its error: when `isClosed` recognises
 * it, uploading is left out and the list, now the only child, spans the full width.
 */
function CoursewareTransferPanel() {
  const { error } = useCourseware();
  return (
    <div className="grid items-start gap-4 [&>:only-child]:col-span-full max-md:gap-2 lg:grid-cols-[minmax(0,2fr)_minmax(0,3fr)]">
      {isClosed(error) ? null : <UploadSheet />}
      <CoursewareList />
    </div>
  );
}
