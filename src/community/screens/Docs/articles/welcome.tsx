/*
 * Holds the manual's first article, which introduces the workbench. Its middle part is not written
 * out as prose but mapped from a small table of features, each becoming a card that is one link as
 * a whole. The other two parts are fixed text built from the shared rich-text pieces.
 */
import { Armchair, CalendarRange, ClipboardCheck, type LucideIcon, Users } from 'lucide-react';
import { Link } from 'react-router';
import type { ManualItem } from '../manual.ts';
import { Name, Points, Tip } from './rich-text.tsx';

/**
 * The first place of each tuple is named Icon with a capital because JSX takes a lower-case tag
 * for an HTML element. The path is both the link and the React key, so no two rows may share one.
 * The summary and a heading below speak of four features, so a row added or removed means changing
 * those words too.
 */
const features: [Icon: LucideIcon, title: string, path: string, text: string][] = [
  [CalendarRange, '课表', '/tools/personal-timetable', '把任教各班的课排进一张表，单双周、临时加课和停课都能记。'],
  [Users, '名册', '/class/roster', '粘贴一张表格就能建好名册，点开就是每个学生的档案。'],
  [ClipboardCheck, '考勤', '/class/attendance', '点名时标出迟到、请假和缺勤，全班情况一目了然。'],
  [Armchair, '座位', '/tools/seating', '按你设定的规则自动生成座位表，也可以手动调整。'],
];

/**
 * The privacy policy is opened with a plain `<a>` in a new tab, since it is an HTML page of its
 * own and not a route for the router's Link.
 */
export const welcome: ManualItem = {
  id: 'welcome',
  title: '认识工作台',
  summary: '工作台能做什么，四个最常用的功能，以及班级数据怎样保存、谁能看到。',
  toc: [
    {
      id: 'overview',
      title: '工作台是什么',
      content: (
        <>
          <p>
            这是为班主任和任课教师准备的工作台。点名、登记作业、排座位、记录表扬、联系家长，都围绕同一份班级名册：学生只需录入一次，各处都能用。
          </p>
          <p>
            左侧导航分为<Name>工作台</Name>、<Name>班级</Name>、<Name>成长</Name>、<Name>工具</Name>和<Name>事务</Name>
            。页面顶部可以切换班级；记不清功能在哪里，就在顶部的搜索框里输入它的名称。
          </p>
          <Tip>电脑、手机和教室的一体机都能打开，用同一个账号登录，看到的是同一份数据。</Tip>
        </>
      ),
    },
    {
      id: 'features',
      title: '从这四项开始',
      content: (
        <ul className="grid gap-px overflow-clip rounded-sheet border border-line bg-line sm:grid-cols-2">
          {features.map(([Icon, title, path, text]) => (
            <li key={path} className="bg-sheet">
              <Link to={path} className="flex h-full gap-3 p-4 transition-colors hover:bg-sunken">
                <Icon className="mt-1 size-5 shrink-0 text-primary" />
                <span>
                  <span className="block font-semibold text-ink">{title}</span>
                  <span className="block text-pretty text-small">{text}</span>
                </span>
              </Link>
            </li>
          ))}
        </ul>
      ),
    },
    {
      id: 'architecture',
      title: '架构与数据安全',
      content: (
        <>
          <p>工作台在浏览器里运行，不必安装。数据保存在运行本服务的学校或机构的服务器上。</p>
          <Points>
            <li>班级内容只对该班教师和学校授权的人员开放。</li>
            <li>学生的敏感信息须再次验证身份才能查看，并留下记录。</li>
            <li>密码只保存无法还原的摘要。</li>
            <li>观察日志、板报草稿等只保存在本机浏览器里；清除浏览器数据会把它们一起删除，无法恢复。</li>
          </Points>
          <p>
            完整说明见
            <a href="/privacy.html" target="_blank" rel="noreferrer" className="text-primary underline">
              隐私政策
            </a>
            。
          </p>
        </>
      ),
    },
  ],
};
