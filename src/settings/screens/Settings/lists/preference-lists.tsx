/*
 * Binds four personal preferences to the same list editor, each with its own limits and texts. The
 * preference hook supplies the value and the way to change it; the section passes both on as
 * `list`. Where the stored value is already the plain list of entries, the hook's state goes
 * through as it is. Class positions and homework categories differ from what the editor works on,
 * so their sections convert on reading and again on changing.
 */
import { defaultClassPositions, mergeClassPositions } from '#roster/model/class-positions.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { EntryListSection } from './EntryListSection.tsx';

export interface ListSectionProps {
  id: string;
  ownerId: string | null;
}

export function ClassPositionsSection({ id, ownerId }: ListSectionProps) {
  // `change` is taken out of the state here because the section hands the editor a wrapped one.
  const { value, change, ...state } = usePreference(ownerId, 'personal.classPositions');
  const withDefaults = (stored: readonly string[]) => mergeClassPositions(defaultClassPositions, stored);
  // `tidy` turns each run of whitespace into one space but doesn't trim the ends. The default
  // positions are marked as fixed.
  return (
    <EntryListSection
      id={id}
      title="班级职务"
      description="维护名册中可快速选择的班级职务；导入名单里的新职务会自动加入。"
      list={{
        ...state,
        entries: withDefaults(value),
        // The edit is made on the merged list, as `entries` shows it, and not on the bare stored
        // one; what it returns is stored, defaults included.
        change: (make) => change((stored) => make(withDefaults(stored))),
      }}
      longest={20}
      most={100}
      placeholder="如：数学科代表"
      tidy={(text) => text.replace(/\s+/g, ' ')}
      removeLabel={(_, index) => `删除班级职务 ${index + 1}`}
      isFixed={(position) => defaultClassPositions.includes(position)}
    />
  );
}

export function HomeworkCategoriesSection({ id, ownerId }: ListSectionProps) {
  const { value, change, ...state } = usePreference(ownerId, 'personal.assignments');
  return (
    <EntryListSection
      id={id}
      title="作业分类"
      description="自定义作业分类标签，发布作业时可选用。最多 64 个，每个不超过 32 字符。"
      list={{
        ...state,
        entries: value.categories,
        // The categories are one field of a larger preference: the spread keeps the other fields,
        // which would be lost if the new list alone were returned.
        change: (make) => change((stored) => ({ ...stored, categories: make(stored.categories) })),
      }}
      longest={32}
      most={64}
      placeholder="输入分类名称"
      empty="暂无分类标签。"
      removeLabel={(category) => `删除分类 ${category}`}
    />
  );
}

export function FollowupTagsSection({ id, ownerId }: ListSectionProps) {
  // `change` stays within `state` here, since an edit of the entries is an edit of the stored
  // value itself.
  const { value, ...state } = usePreference(ownerId, 'personal.followups.tags');
  return (
    <EntryListSection
      id={id}
      title="事项标签"
      description="管理「事项跟进」新建事项时的类型标签。最多 50 个，每个不超过 40 字符。"
      list={{ ...state, entries: value }}
      longest={40}
      most={50}
      placeholder="输入事项标签"
      tooLong="标签超出 40 字限制。"
      empty="暂无事项标签。"
      removeLabel={(tag) => `删除标签 ${tag}`}
    />
  );
}

export function CommonCommentsSection({ id, ownerId }: ListSectionProps) {
  const { value, ...state } = usePreference(ownerId, 'personal.commonComments');
  return (
    <EntryListSection
      id={id}
      title="常用评语"
      description="编辑常用评语模板，评价时快速选择。最多 200 条，每条不超过 500 字符。"
      list={{ ...state, entries: value }}
      longest={500}
      most={200}
      placeholder="输入常用评语"
      tooLong="常用评语超出 500 字限制。"
      empty="暂无常用评语。"
      removeLabel={(comment) => `删除评语 ${comment}`}
      inLines
    />
  );
}
