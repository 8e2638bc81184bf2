import { classNames } from '#core/kit/class-names.ts';
import { usePhone } from '#core/kit/use-phone.ts';
import type { Message } from './use-followups.ts';

/** The page's message beside the buttons: failures always, on phones all, since there the panel covers the page. */
export function PanelMessage({ message }: { message: Message | null }) {
  const isPhone = usePhone();
  if (!message || !(isPhone || message.isError)) return null;
  return (
    <p
      role={isPhone ? 'status' : undefined}
      className={classNames('w-full text-small', message.isError ? 'text-bad' : 'text-good')}
    >
      {message.text}
    </p>
  );
}
