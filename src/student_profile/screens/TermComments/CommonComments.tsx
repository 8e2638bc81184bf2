/*
 * Offers the teacher's stored phrases in a menu and hands the chosen one to the parent as plain
 * text. It changes no comment itself; the parent decides where the text goes.
 */
import { Button } from '#core/kit/Button.tsx';
import { Menu, MenuItem } from '#core/kit/Menu.tsx';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';

/** The texts that a teacher keeps in her settings for comments. */
export function CommonComments({ disabled, onChoose }: { disabled: boolean; onChoose: (text: string) => void }) {
  const { session } = useSession();
  // Without a session the falsy value is passed on as it is, since a hook has to run on every
  // render.
  const { value: comments } = usePreference(session && sessionOwnerId(session), 'personal.commonComments');
  // With no phrases even the menu button is left out.
  if (comments.length === 0) return null;
  return (
    <div className="mr-auto">
      <Menu
        align="start"
        trigger={
          <Button variant="ghost" disabled={disabled} className="-ml-3">
            常用评语
          </Button>
        }
      >
        {comments.map((comment) => (
          <MenuItem key={comment} onClick={() => onChoose(comment)}>
            <span title={comment} className="max-w-96 truncate max-md:max-w-72">
              {comment}
            </span>
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}
