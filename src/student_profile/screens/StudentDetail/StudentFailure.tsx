/*
 * Shows the caller's message above a fixed explanation and offers the way back to the roster, for
 * an address without an id as well as for a record that could not be read.
 */
import { Link } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';
import { buttonLook } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';

export function StudentFailure({ message }: { message: string }) {
  return (
    <StatusPanel
      tone="error"
      title="无法读取学生档案"
      description={
        <>
          {message}
          <br />
          该学生可能不在当前账户的授权范围内，或链接已失效。
        </>
      }
      action={
        <Link to={`/class/roster${demoQuerySuffix()}`} className={buttonLook('secondary')}>
          返回学生与班级
        </Link>
      }
    />
  );
}
