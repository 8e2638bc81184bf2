/*
 * Holds one manual article as plain data: an id, a title, a summary and three steps, each a toc
 * entry with a heading id and a JSX body. The manual lists it in its first section, after the
 * welcome article. The search reads the title and summary but not the step bodies, so a word that
 * should be findable must stand in one of those two.
 */
import type { ManualItem } from '../manual.ts';
import { Name, PageLink, Steps, Tip } from './rich-text.tsx';

/**
 * Each toc id is the `#` address of its heading: renaming one breaks links to it, and using one
 * twice within the article fails the manual's test.
 */
export const quickstart: ManualItem = {
  id: 'quickstart',
  title: '五分钟上手',
  summary: '三步开始使用：新建班级、导入学生名单、排好自己的课程表。',
  toc: [
    {
      id: 'step-1',
      title: '第 1 步：新建班级',
      content: (
        <>
          <Steps>
            <li>
              打开<PageLink to="/class/roster">班级 → 学生名册</PageLink>，点右上角的<Name>新建班级</Name>。
            </li>
            <li>
              填写<Name>班级名称</Name>，选择<Name>入学年份</Name>。
            </li>
            <li>
              <Name>班级类型</Name>一般选<Name>行政班</Name>；走班课、社团课选<Name>流动班</Name>
              ，学生仍保留原来的行政班。
            </li>
          </Steps>
        </>
      ),
    },
    {
      id: 'step-2',
      title: '第 2 步：导入学生',
      content: (
        <>
          <Steps>
            <li>
              在学生名册点<Name>导入学生</Name>，把表格里的名单连同表头复制，粘贴到文本框，点<Name>解析文本</Name>。
            </li>
            <li>
              核对每一列对应的资料，点<Name>下一步：预检并查看结果</Name>。
            </li>
            <li>
              确认无误后点<Name>确认导入有效行</Name>。
            </li>
          </Steps>
          <Tip>名单至少要有学号和姓名两列，其余资料以后再补也不迟。</Tip>
        </>
      ),
    },
    {
      id: 'step-3',
      title: '第 3 步：设置教师课程表',
      content: (
        <>
          <Steps>
            <li>
              打开<PageLink to="/tools/personal-timetable">事务 → 教师课程表</PageLink>。
            </li>
            <li>
              班级课表已经排好的，点<Name>课表设置</Name>，选择任教班级，直接导入自己的课。
            </li>
            <li>
              也可以点表格里的空格，选好班级和学科，再点<Name>加入课表</Name>。
            </li>
          </Steps>
          <p>教师课程表只属于你自己，怎样调整都不会改动班级课表。排好以后，工作台首页会显示当天的课。</p>
        </>
      ),
    },
  ],
};
