import { Ellipsis, Settings } from 'lucide-react';
import { Link, useNavigate } from 'react-router';
import { Button, buttonLook, IconButton } from '#core/kit/Button.tsx';
import { Menu, MenuItem, MenuLine } from '#core/kit/Menu.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { useSettingsLink } from '#shell/navigation/use-settings-link.ts';
import type { TimetablePicture } from '../model/timetable-picture.ts';

interface TimetableActionsProps {
  actions: readonly { label: string; onClick: () => void }[];
  picture: () => TimetablePicture;
  settingsLabel: string;
}

const output = () => import('./timetable-output.ts');

/** What can be done with a whole timetable; on phones behind one button. */
export function TimetableActions({ actions, picture, settingsLabel }: TimetableActionsProps) {
  const settings = useSettingsLink({ activeGroupId: 'datetime' });
  const navigate = useNavigate();
  const isPhone = usePhone();
  const ways = (
    <>
      <MenuItem onClick={async () => (await output()).savePicture(picture())}>导出图片（SVG）</MenuItem>
      <MenuItem onClick={async () => (await output()).printTimetable()}>导出 PDF（打印）</MenuItem>
    </>
  );
  if (isPhone) {
    return (
      <Menu
        trigger={
          <IconButton label="更多操作">
            <Ellipsis />
          </IconButton>
        }
      >
        {actions.map(({ label, onClick }) => (
          <MenuItem key={label} onClick={onClick}>
            {label}
          </MenuItem>
        ))}
        {actions.length > 0 ? <MenuLine /> : null}
        {ways}
        <MenuLine />
        <MenuItem onClick={() => navigate(settings.to, settings)}>{settingsLabel}</MenuItem>
      </Menu>
    );
  }
  return (
    <>
      {actions.map(({ label, onClick }) => (
        <Button key={label} variant="ghost" onClick={onClick}>
          {label}
        </Button>
      ))}
      <Menu trigger={<Button variant="ghost">导出</Button>}>{ways}</Menu>
      <Link
        {...settings}
        aria-label={settingsLabel}
        data-tooltip={settingsLabel}
        className={buttonLook('ghost', 'icon')}
      >
        <Settings />
      </Link>
    </>
  );
}
