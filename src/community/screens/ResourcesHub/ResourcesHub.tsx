/*
 * Puts together the resource page: a notice bar and title on top, then the teacher's own public
 * resources and recommendations, then a choice of four categories with the content of the chosen
 * one. The category is held in local state and not in the address, so a reload starts at the first
 * one again. The request carried by a link is handled by useLinkedResource, whose result goes to
 * the notice bar whatever category is open.
 */
import { Award, BookOpen, ClipboardList, PanelsTopLeft } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { AwardResources, PosterResources } from './award-and-poster.tsx';
import { MyPublicResourcesSection } from './public/MyPublicResourcesSection.tsx';
import { MyRecommendationsSection } from './public/MyRecommendationsSection.tsx';
import { ResourceNoticeBar } from './public/ResourceNoticeBar.tsx';
import { useLinkedResource } from './public/use-linked-resource.ts';
import { SubjectResources } from './subjects/SubjectResources.tsx';
import { TableResources } from './tables/TableResources.tsx';

/**
 * Each entry carries its button's text and icon along with the component to show, so adding a
 * category takes just one entry here. Labels serve as React keys and must differ. The grid has two
 * columns, or four on wide screens, which four entries fill evenly.
 */
const CATEGORIES = [
  {
    label: '班务表格',
    description: '下载空白模板，或打开常用班务工具。',
    icon: ClipboardList,
    Content: TableResources,
  },
  {
    label: '学科资源',
    description: '按学科快速使用课堂互动与复习素材。',
    icon: BookOpen,
    Content: SubjectResources,
  },
  { label: '奖状', description: '制作、打印一张值得珍藏的奖状。', icon: Award, Content: AwardResources },
  { label: '板报', description: '设计班级板报，为标题文字添加描边。', icon: PanelsTopLeft, Content: PosterResources },
] as const;

export default function ResourcesHub() {
  // Holds the entry itself rather than an index or label. The buttons compare by identity, which
  // works because CATEGORIES is built once, outside the component.
  const [category, setCategory] = useState<(typeof CATEGORIES)[number]>(CATEGORIES[0]);
  const linked = useLinkedResource();
  // The capital letter is needed: JSX would read a lowercase name as an HTML element. Each
  // category has its own component, so switching unmounts the old content and drops its local
  // state.
  const { Content } = category;
  return (
    <PageShell
      header={
        <>
          <ResourceNoticeBar linked={linked} />
          <PageHeader
            kicker="教师资源"
            title="资源专区"
            description="班务表格、学科资源、奖状与板报工具集中在这里。空白模板不包含真实班级或学生信息。"
            actions={<span className="text-ink-3 text-note">板报草稿仅保存在本机</span>}
          />
        </>
      }
    >
      <MyPublicResourcesSection />
      <MyRecommendationsSection />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div
        role="group"
        aria-label="资源分类"
        className="grid grid-cols-2 overflow-hidden rounded-sheet border border-line bg-sheet max-md:rounded-none max-md:border-x-0 lg:grid-cols-4"
      >
        {CATEGORIES.map((one) => (
          <button
            key={one.label}
            type="button"
            aria-pressed={one === category}
            onClick={() => setCategory(one)}
            className="-mt-px -ml-px flex min-w-0 gap-2.5 border-line-strong border-t border-l border-dashed px-4 py-3 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 aria-pressed:bg-primary-soft"
          >
            <one.icon className="mt-0.75 shrink-0 text-ink-3 in-aria-pressed:text-primary" />
            <span className="min-w-0">
              <span className="block font-semibold text-ink in-aria-pressed:text-primary">{one.label}</span>
              <span className="block text-note">{one.description}</span>
            </span>
          </button>
        ))}
      </div>
      <Content />
      <footer className="flex flex-wrap justify-between gap-x-6 gap-y-1 text-ink-3 text-note max-md:px-4 max-md:pb-4">
        <p>学校圈的共享资料在各圈子页面的“资源共享”中；此专区目前提供公共模板和本机制作工具。</p>
        <p>
          校内共享：
          <Link to="/community/friends" className="text-primary underline">
            从学校广场进入圈子
          </Link>
        </p>
      </footer>
    </PageShell>
  );
}
