/*
 * Draws a puzzle in which region cards are placed into a row of slots in a fixed order. The rules
 * lie in the map-puzzle model: this component holds one puzzle value, hands each press to
 * pressCard and draws whatever state comes back. Slots follow the order of regions, while cards
 * follow the puzzle's own order. Both ask isPlaced, so a slot fills at the same moment as its card
 * is disabled.
 */
import { CircleCheck } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { isPlaced, newPuzzle, pressCard, regions } from '../../../model/map-puzzle.ts';
import { DialogNote } from './DialogNote.tsx';

/**
 * Shared by slots and cards, so that both have the same minimum height and padding.
 */
const cell = 'flex min-h-16 min-w-0 flex-col justify-center rounded-control border px-2 py-1.5 text-center text-note';

export function MapPuzzleBoard({ onClose }: { onClose: () => void }) {
  // Passed as a function so that newPuzzle runs for the first draw only, not on each redraw.
  // Restarting calls it again and replaces the whole value, which clears the placed and marked
  // cards together.
  const [puzzle, setPuzzle] = useState(() => newPuzzle());
  // Derived on each draw rather than stored, so it cannot disagree with the count shown beside it.
  const isComplete = puzzle.placed === regions.length;
  return (
    <div className="flex flex-col gap-4">
      <DialogNote title="按从西北到青藏的顺序完成区域拼图">
        点击卡片放入下一格，再次点击可以取消选择。示例资源可用于投屏讲解或课前热身。
      </DialogNote>
      <ol aria-label="地图拼图答案区域" className="grid grid-cols-4 gap-2">
        {regions.map((region, index) =>
          isPlaced(puzzle, region) ? (
            <li key={region.name} className={classNames(cell, 'border-primary bg-primary-soft')}>
              <span className="font-semibold text-body text-primary">{region.name}</span>
              {region.hint}
            </li>
          ) : (
            <li key={region.name} className={classNames(cell, 'border-line-strong border-dashed text-ink-3')}>
              第 {index + 1} 区
            </li>
          ),
        )}
      </ol>
      <div className="grid grid-cols-2 gap-2 sm:grid-cols-4">
        {puzzle.cards.map((region) => {
          // Compares by identity, so marked has to be the very object found in cards; an equal
          // copy would not light up.
          const isMarked = region === puzzle.marked;
          return (
            <button
              key={region.name}
              type="button"
              disabled={isPlaced(puzzle, region)}
              aria-pressed={isMarked}
              onClick={() => setPuzzle((now) => pressCard(now, region))}
              className={classNames(
                cell,
                'transition-colors disabled:border-line disabled:bg-sunken disabled:text-ink-3',
                isMarked ? 'border-warn bg-warn-soft' : 'border-field bg-sheet hover:bg-sunken',
              )}
            >
              <span className="font-semibold text-body text-ink in-disabled:text-ink-3">{region.name}</span>
              {isPlaced(puzzle, region) ? '已放置' : region.hint}
            </button>
          );
        })}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <p role="status" className="mr-auto flex items-center gap-1.5 text-small">
          {isComplete ? (
            <>
              <CircleCheck className="text-good" />
              完成！可以直接用于课堂复习。
            </>
          ) : (
            `已完成 ${puzzle.placed} / ${regions.length} 个区域`
          )}
        </p>
        <Button variant="secondary" onClick={() => setPuzzle(newPuzzle())}>
          重新开始
        </Button>
        <Button onClick={onClose}>关闭</Button>
      </div>
    </div>
  );
}
