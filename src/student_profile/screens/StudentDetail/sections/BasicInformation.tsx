import type { ReactNode } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge, type StatusBadgeTone, Tag } from '#core/kit/StatusBadge.tsx';
import { enrollmentTypeText, genderText, residencyTypeText } from '../../../model/profile-texts.ts';
import { useStudentPage } from '../student-page.ts';

const MOST_POSITIONS = 3;
const RESIDENCY_TONES: Partial<Record<string, StatusBadgeTone>> = {
  BOARDING: 'info',
  HALF_DAY: 'warning',
  DAY: 'success',
};

/** What every teacher of the student may know. */
export function BasicInformation({ className }: { className?: string }) {
  const { student, mayManage, show } = useStudentPage();
  const { classPositions, residencyType } = student;
  const clubTags = [...new Set([...student.clubMembershipTags, ...student.clubTags])];
  const others = classPositions.length - MOST_POSITIONS;
  return (
    <Sheet aria-labelledby="student-basic-information" className={className}>
      <SheetHead
        title={<span id="student-basic-information">学生基础信息</span>}
        description="以下字段对具备学生查看权限的教师直接展示；民族、健康档案等完整字段仍需微信扫码短时授权。"
      >
        {student.class && mayManage && (
          <Button variant="ghost" size="sm" onClick={() => show('access-log')}>
            访问记录
          </Button>
        )}
        {mayManage && !isGuestPreview() && (
          <Button variant="secondary" size="sm" onClick={() => show('basic-info')}>
            编辑基础信息
          </Button>
        )}
      </SheetHead>
      <SheetPart>
        <dl className="grid grid-cols-2 gap-x-6 gap-y-4 @[48rem]:grid-cols-4">
          <Item label="学号">{student.studentNo}</Item>
          <Item label="姓名">{student.fullName}</Item>
          <Item label="曾用名">{student.preferredName}</Item>
          <Item label="班级职务">
            {classPositions.length > 0 && (
              <Tags>
                {classPositions.slice(0, MOST_POSITIONS).map((position) => (
                  <Tag key={position} data-tooltip={position}>
                    {position}
                  </Tag>
                ))}
                {others > 0 && <Tag data-tooltip={`另有 ${others} 项班级职务`}>+{others}</Tag>}
              </Tags>
            )}
          </Item>
          <Item label="社团信息">
            {clubTags.length > 0 && (
              <Tags>
                {clubTags.map((tag) => (
                  <Tag key={tag} club>
                    {tag}
                  </Tag>
                ))}
              </Tags>
            )}
          </Item>
          <Item label="性别">{genderText(student.gender)}</Item>
          <Item label="出生日期">{student.birthDate}</Item>
          <Item label="监护人电话">{student.guardianPhone}</Item>
          <Item label="宿舍">{student.dormitory}</Item>
          <Item label="入学类型">{enrollmentTypeText(student.enrollmentType)}</Item>
          <Item label="住宿类型">
            <StatusBadge tone={RESIDENCY_TONES[residencyType ?? ''] ?? 'muted'}>
              {residencyTypeText(residencyType)}
            </StatusBadge>
          </Item>
        </dl>
      </SheetPart>
    </Sheet>
  );
}

const Tags = ({ children }: { children: ReactNode }) => <span className="flex flex-wrap gap-1">{children}</span>;

function Item({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="min-w-0">
      <dt className="text-ink-3 text-note">{label}</dt>
      <dd className="break-words text-ink">{children || '—'}</dd>
    </div>
  );
}
