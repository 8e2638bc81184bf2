/*
 * Lays the list settings out on one long page with a strip of chips above that jumps to each
 * section. Both the strip and the page are drawn from the `sections` table, so an entry there
 * gives a chip and a section together. Pressing a chip marks it as current and scrolls to the
 * element that bears its id; ownerId is passed on to the sections.
 */
import { useState } from 'react';
import { Chip } from '#core/kit/Chip.tsx';
import type { SettingsPanelProps } from '../settings-panels.tsx';
import { EvaluationRuleSettings } from './evaluation-rules/EvaluationRuleSettings.tsx';
import { GrowthTagsSection } from './GrowthTagsSection.tsx';
import {
  ClassPositionsSection,
  CommonCommentsSection,
  FollowupTagsSection,
  HomeworkCategoriesSection,
} from './preference-lists.tsx';
import { SubjectListSection } from './SubjectListSection.tsx';
import { TeachingClassesSection } from './TeachingClassesSection.tsx';

/**
 * The order here is the order of the chips and of the page. Each id serves as React key, as mark
 * of the current chip and as the element id looked up in goTo, so it must be unique and has to
 * reach the DOM through the section.
 */
const sections = [
  { id: 'subjects', label: '学科', Section: SubjectListSection },
  { id: 'class-positions', label: '班级职务', Section: ClassPositionsSection },
  { id: 'teaching-classes', label: '教学班级', Section: TeachingClassesSection },
  { id: 'assignment-categories', label: '作业分类', Section: HomeworkCategoriesSection },
  { id: 'growth-tags', label: '成长标签', Section: GrowthTagsSection },
  { id: 'followup-tags', label: '事项标签', Section: FollowupTagsSection },
  { id: 'evaluation-rules', label: '评价规则', Section: EvaluationRuleSettings },
  { id: 'common-comments', label: '常用评语', Section: CommonCommentsSection },
];

/** The short lists that are chosen from elsewhere, all on one page. */
export function ListSettingsPanel({ ownerId }: SettingsPanelProps) {
  // Follows the chips that are pressed and not the scrolling: whoever scrolls by hand leaves the
  // mark where it was.
  const [current, setCurrent] = useState(sections[0]?.id);

  function goTo(id: string) {
    setCurrent(id);
    // Asked at each press, so a changed system preference counts without a reload.
    const isCalm = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
    // If no element has the id, the chip is still marked but the page stays where it is.
    document.getElementById(id)?.scrollIntoView({ behavior: isCalm ? 'auto' : 'smooth' });
  }

  return (
    <>
      <nav
        aria-label="数据与列表子项"
        className="sticky top-(--top-bar) z-10 -mx-4 mb-4 flex gap-2 overflow-x-auto border-line border-b bg-sheet px-4 py-2 lg:-mx-6 lg:px-6"
      >
        {sections.map(({ id, label }) => (
          <Chip
            key={id}
            pressed={id === current}
            aria-current={id === current ? 'page' : undefined}
            onClick={() => goTo(id)}
          >
            {label}
          </Chip>
        ))}
      </nav>
      {/* What they scroll to lies below the strip. */}
      <div className="[--top-bar:3.5rem] lg:[--top-bar:6rem]">
        {sections.map(({ id, Section }) => (
          <Section key={id} id={id} ownerId={ownerId} />
        ))}
      </div>
    </>
  );
}
