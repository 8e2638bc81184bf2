import { useSession } from '#core/session/session.ts';
import { TeachingMemoSection } from './TeachingMemoSection.tsx';
import { WebhookForm } from './WebhookForm.tsx';

/** Where a teacher is told of something: in the group of her class, and among her notices. */
export function WebhookSettingsPanel() {
  const { session } = useSession();
  const ownerId = session?.id ?? session?.email ?? null;
  return (
    <>
      <section aria-label="Webhook 通知" className="pb-5">
        <WebhookForm ownerId={ownerId} />
      </section>
      <TeachingMemoSection ownerId={ownerId} />
    </>
  );
}
