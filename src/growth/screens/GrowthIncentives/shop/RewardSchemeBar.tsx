/*
 * Shows a button for each saved reward scheme, which applies it to the current class through
 * page.runShopWrite; without schemes the whole bar is left out.
 */
import { Button } from '#core/kit/Button.tsx';
import type { RewardScheme } from '../../../contract/class-shop.ts';
import type { GrowthPage } from '../use-growth-page.ts';

/** What the teacher has saved of her shops, to be added to this one. */
export function RewardSchemeBar({ page }: { page: GrowthPage }) {
  const { classId, schemes, canWrite, isBusy } = page;
  if (schemes.length === 0) return null;

  // The version goes along with the id, so the request names the scheme as it was drawn. The last
  // argument is made from the name, as the button opens no dialog to type in: a scheme called 期末
  // sends 应用奖品方案：期末.
  const applyRewardSchemeToClass = ({ id, version, name }: RewardScheme) =>
    page.runShopWrite({
      call: 'applyRewardScheme',
      args: [classId, id, version, `应用奖品方案：${name}`],
      about: `应用「${name}」`,
      done: `已将「${name}」应用到当前班级。`,
      failure: '奖品方案应用失败，请稍后重试',
    });

  return (
    <section aria-label="奖品配置方案" className="flex flex-wrap items-center gap-2 px-5 pb-4 text-small max-md:px-4">
      <h3 className="font-semibold text-ink">奖品配置方案</h3>
      <p className="mr-2 text-ink-3">应用方案会新增对应奖品，不覆盖当前奖品。</p>
      {schemes.map((scheme) => (
        <Button
          key={scheme.id}
          variant="secondary"
          size="sm"
          disabled={!canWrite || isBusy}
          onClick={() => applyRewardSchemeToClass(scheme)}
        >
          应用 {scheme.name}
        </Button>
      ))}
    </section>
  );
}
