/*
 * Holds the manual article on the first day of term and on odd and even weeks, as data that the
 * manual lists and searches. Its summary is the one the search test expects to match `单双周`, so
 * that word must stay in it and out of the other titles and summaries. The button name `保存学期设置`
 * stands only in the body, which the search does not read; the same test relies on that.
 */
import type { ManualItem } from '../manual.ts';
import { Name, PageLink, Points, Steps, Tip } from './rich-text.tsx';

export const timetableSettings: ManualItem = {
  id: 'timetable-settings',
  title: '开学日与单双周',
  summary: '设置学期开学日，让课表、周次和单双周课程自动对上日期。',
  toc: [
    {
      id: 'term-date',
      title: '设置开学日',
      content: (
        <>
          <Steps>
            <li>
              打开<PageLink to="/tools/calendar">工具 → 日历</PageLink>，切换到<Name>学期与节次</Name>。
            </li>
            <li>
              选择<Name>开学日</Name>和<Name>学期结束日</Name>，点<Name>保存学期设置</Name>。
            </li>
          </Steps>
          <p>下方随即显示本学期共有几周、今天是第几周。周次由开学日算起，课表和日历都以它为准。</p>
          <Tip>周次不对？先看开学日是不是还停在上学期。</Tip>
        </>
      ),
    },
    {
      id: 'parity-rule',
      title: '单周与双周',
      content: (
        <>
          <p>第 1 周是单周，第 2 周是双周，依次交替。课表上方写着本周是第几周。</p>
          <Points>
            <li>
              在<PageLink to="/tools/personal-timetable">教师课程表</PageLink>点开一节课，把<Name>单双周</Name>设为
              <Name>每周</Name>、<Name>单周</Name>或<Name>双周</Name>。
            </li>
            <li>
              <PageLink to="/tools/timetable">班级课表</PageLink>同样可以在一格里分别安排单周和双周的课。
            </li>
            <li>
              平时只显示本周要上的课。想同时看到另一周的，在<Name>设置 → 个人偏好</Name>里打开
              <Name>显示非本周课程</Name>。
            </li>
          </Points>
        </>
      ),
    },
  ],
};
