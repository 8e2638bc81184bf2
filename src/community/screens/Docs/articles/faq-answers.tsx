/*
 * Holds one manual article as data, with its answers written as JSX. Docs turns each entry of
 * `toc` into a section and a link in the page navigation, so the entry ids must differ within the
 * article.
 */
import type { ManualItem } from '../manual.ts';
import { Name, PageLink, Points, Steps } from './rich-text.tsx';

/**
 * The article's id is its value in the select box of Docs and must not occur in another section,
 * or choosing it there could open the wrong article.
 */
export const faqAnswers: ManualItem = {
  id: 'faq-answers',
  title: '头像、资料与作息时间',
  summary: '怎样更换头像、修改姓名和任教学科；怎样调整每天的节次和上下课时间。',
  toc: [
    {
      id: 'q1',
      title: '怎样更换头像、修改个人资料？',
      content: (
        <>
          <p>
            点左下角自己的姓名，选择<Name>设置</Name>，打开<Name>个人与账号</Name>。姓名、学段和学科改完即保存。
          </p>
          <p>点头像可以更换：</p>
          <Points>
            <li>
              <Name>更换随机头像</Name>会同步到账号，换一台电脑也能看到。
            </li>
            <li>
              <Name>自定义头像</Name>使用你自己的 PNG、JPG 或 WebP 图片，只保存在当前浏览器。
            </li>
          </Points>
        </>
      ),
    },
    {
      id: 'q2',
      title: '怎样修改节次和上下课时间？',
      content: (
        <>
          <Steps>
            <li>
              打开<PageLink to="/tools/calendar">工具 → 日历</PageLink>，切换到<Name>学期与节次</Name>。
            </li>
            <li>
              还没有节次的，先点<Name>载入默认预设（上午4节/下午4节）</Name>，再改成本校的时间。
            </li>
            <li>
              晚自习等用<Name>添加节次</Name>补上，并选择上午、下午或晚间。
            </li>
            <li>
              点<Name>保存节次</Name>。课表会按新的时间显示。
            </li>
          </Steps>
        </>
      ),
    },
  ],
};
