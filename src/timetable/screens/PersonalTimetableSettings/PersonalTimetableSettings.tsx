import { PageShell } from '#core/kit/PageShell.tsx';
import { PersonalTimetablePage } from '../../parts/personal/PersonalTimetablePage.tsx';

export default function PersonalTimetableSettings() {
  return (
    <PageShell
      title="教师课程表"
      description="管理你的个人课程、单日调整和私人备注；不会修改班级课表或组织数据。"
      scope="范围：仅当前登录账号。点击空格后选择班级和学科，已有课程可从右侧卡片编辑。"
    >
      <PersonalTimetablePage />
    </PageShell>
  );
}
