/*
 * Shows the award and poster categories of the resource page as sheets of cards. Neither keeps
 * state or loads anything; the cards only lead on to the tools. The award tool is a separate HTML
 * page opened in a new tab by a plain anchor, while the poster editor is a route reached through
 * the router's link.
 */
import { Award, BookOpen, ExternalLink, Printer, Sparkles, Type } from 'lucide-react';
import { buttonLook } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { cardGrid, ResourceCard, ResourceLinkButton } from './ResourceCard.tsx';

export function AwardResources() {
  return (
    <Sheet>
      <SheetHead title="奖状" description="编辑获奖人和奖项后，可通过打印对话框保存为 PDF。" />
      <div className={cardGrid}>
        <ResourceCard icon={Award} title="奖状生成" description="修改获奖人、奖项、学校和日期，预览后打印。">
          <a href="/tools/certificate.html" target="_blank" rel="noreferrer" className={buttonLook('secondary', 'sm')}>
            开始制作
            <ExternalLink />
          </a>
        </ResourceCard>
        <ResourceCard
          icon={Printer}
          title="打印小提示"
          description="在打印设置里选择横向、A4 和“另存为 PDF”，可先检查边距和颜色再保存。"
        />
      </div>
    </Sheet>
  );
}

/**
 * Used bare, this opens the editor with no template named. The other two cards append ?template=
 * with an id, and those ids have to match the ones the editor knows.
 */
const POSTER = '/resources/poster';

export function PosterResources() {
  return (
    <Sheet>
      <SheetHead title="板报与班级宣传" description="先选主题版式，再添加标题和正文；文字描边在文字样式中设置。" />
      <div className={cardGrid}>
        <ResourceCard
          icon={Type}
          title="花边字"
          description="给文字字形描边，拖动调整位置和大小，可导出图片或打印 PDF。"
        >
          <ResourceLinkButton to={POSTER}>开始制作</ResourceLinkButton>
        </ResourceCard>
        <ResourceCard icon={BookOpen} title="读书分享" description="适合读书节、好书推荐和阅读心得展示。">
          <ResourceLinkButton to={`${POSTER}?template=reading`}>使用版式</ResourceLinkButton>
        </ResourceCard>
        <ResourceCard icon={Sparkles} title="文明班级" description="适合班级公约、值日提示和文明行为宣传。">
          <ResourceLinkButton to={`${POSTER}?template=culture`}>使用版式</ResourceLinkButton>
        </ResourceCard>
      </div>
      <SheetPart className="text-note">
        板报草稿仅保存在当前浏览器。请勿在可分享的作品里填写学生身份证号、家庭住址等敏感信息；本机草稿不会上传到学校圈。
      </SheetPart>
    </Sheet>
  );
}
