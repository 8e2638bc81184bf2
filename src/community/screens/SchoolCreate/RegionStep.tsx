/*
 * Second step of the creation: shows the chosen name and lets province, city and district be
 * picked before creating. It keeps no state, as the region choice and the busy flag come from the
 * parent, so going back and returning loses nothing. The name can only be read here and is changed
 * by going back.
 */
import { ArrowLeft } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { SHORTEST_CIRCLE_NAME } from '../../contract/circles.ts';
import { RegionSelect } from '../../parts/RegionSelect.tsx';
import type { RegionChoice } from '../../parts/use-region-choice.ts';

export function RegionStep({
  name,
  region,
  isBusy,
  onBack,
  onCreate,
}: {
  /**
   * Expected without spaces at its ends, since its length is compared with the minimum as it is.
   * When empty, its block is left out.
   */
  name: string;
  region: RegionChoice;
  isBusy: boolean;
  onBack: () => void;
  onCreate: () => void;
}) {
  // Used only for the prompts: the city select asks for a province first, and the district select
  // for a city, until the level above has been chosen.
  const { province, city } = region.chosen;
  // Only the length of the name disables the create button, not an incomplete region. While busy,
  // the three selects are off and the button shows its loading text.
  return (
    <div className="mx-auto max-w-180">
      <Button variant="ghost" onClick={onBack} className="-ml-3.5 mb-1 max-md:ml-0.5">
        <ArrowLeft />
        返回
      </Button>
      <PageShell title="完善团队信息" description="选择团队所在区域，方便同事找到你们">
        <Sheet>
          {name && (
            <div className="px-5 py-4 max-md:px-4">
              <p className="text-ink-3 text-note">团队名称</p>
              <p className="font-semibold text-dialog text-ink wrap-anywhere">{name}</p>
            </div>
          )}
          <SheetPart className="grid gap-3 first:border-t-0 md:grid-cols-3">
            <RegionSelect region={region} level="province" none="请选择省份" disabled={isBusy} />
            <RegionSelect
              region={region}
              level="city"
              none={province ? '请选择城市' : '请先选择省份'}
              disabled={isBusy}
            />
            <RegionSelect
              region={region}
              level="district"
              none={city ? '请选择区/县' : '请先选择城市'}
              disabled={isBusy}
            />
          </SheetPart>
          <SheetPart className="flex justify-end">
            <Button
              loading={isBusy}
              loadingText="创建中…"
              disabled={name.length < SHORTEST_CIRCLE_NAME}
              onClick={onCreate}
            >
              创建
            </Button>
          </SheetPart>
        </Sheet>
      </PageShell>
    </div>
  );
}
