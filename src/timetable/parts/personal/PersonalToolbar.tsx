import { Ellipsis, Settings } from 'lucide-react';
import { Link } from 'react-router';
import { Button, buttonLook, IconButton } from '#core/kit/Button.tsx';
import { Menu, MenuItem, MenuLine } from '#core/kit/Menu.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import type { TimetablePicture } from '../../model/timetable-picture.ts';
import { ExportItems } from '../ExportItems.tsx';
import { useDateTimeSettings } from '../use-date-time-settings.ts';

interface PersonalToolbarProps {
  onAdjustDay: () => void;
  /** Only where the timetable has a page of its own. */
  onSetUp?: () => void;
  picture: () => TimetablePicture;
}

/** What can be done with the whole timetable; on phones behind one button. */
export function PersonalToolbar({ onAdjustDay, onSetUp, picture }: PersonalToolbarProps) {
  const settings = useDateTimeSettings();
  if (usePhone()) {
    return (
      <Menu
        trigger={
          <IconButton label="更多操作">
            <Ellipsis />
          </IconButton>
        }
      >
        <MenuItem onClick={onAdjustDay}>当天调整</MenuItem>
        {onSetUp ? <MenuItem onClick={onSetUp}>课表设置</MenuItem> : null}
        <MenuLine />
        <ExportItems picture={picture} />
      </Menu>
    );
  }
  return (
    <>
      <Button variant="ghost" onClick={onAdjustDay}>
        当天调整
      </Button>
      {onSetUp ? (
        <Button variant="ghost" onClick={onSetUp}>
          课表设置
        </Button>
      ) : null}
      <Menu trigger={<Button variant="ghost">导出</Button>}>
        <ExportItems picture={picture} />
      </Menu>
      {settings ? (
        <Link
          {...settings}
          aria-label="日期时间设置"
          data-tooltip="日期时间设置"
          className={buttonLook('ghost', 'icon')}
        >
          <Settings />
        </Link>
      ) : null}
    </>
  );
}
