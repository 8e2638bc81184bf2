/*
 * Draws the side panels of a poster editor: the template choice, the page and border settings, and
 * the list of text layers. All of it is controlled from outside: values come in as props, each
 * press or edit goes out through a callback, and nothing here keeps state. The three panels share
 * ControlSection for their frame, and the two colour fields share ColourInput. Changes to the page
 * go out as a partial document with just the edited property, so whoever receives them has to
 * merge them into the whole poster.
 */
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Field, useFieldControl } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import {
  freshPoster,
  MOST_LAYERS,
  type PosterDocument,
  type PosterTemplateId,
  type PosterTextElement,
  posterSizes,
  posterTemplateIds,
  posterTemplates,
} from '../../model/poster/poster-document.ts';
import { PosterDrawing } from './PosterDrawing.tsx';

/**
 * The heading row has a minimum height, so sections with and without an action can line up. The
 * dividing line is drawn on top of a section that is not the first, which leaves the panel's upper
 * edge bare.
 */
export function ControlSection({
  title,
  action,
  children,
}: {
  title: string;
  action?: ReactNode;
  children: ReactNode;
}) {
  return (
    <section className="flex flex-col gap-3 border-line px-4 py-4 not-first:border-t">
      <div className="flex min-h-small items-center justify-between gap-2">
        <h2 className="font-semibold text-ink text-small">{title}</h2>
        {action}
      </div>
      {children}
    </section>
  );
}

/**
 * The field props are spread first, so the type, value and handler written after them win over any
 * of the same name. The aria-label takes precedence over a visible label as the accessible name,
 * which is how a screen reader hears the longer wording.
 */
export function ColourInput({
  label,
  value,
  onChange,
}: {
  label: string;
  value: string;
  onChange: (value: string) => void;
}) {
  return (
    <input
      {...useFieldControl({})}
      type="color"
      aria-label={label}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      className="h-control w-full cursor-pointer rounded-control border border-field bg-sheet p-1"
    />
  );
}

/**
 * Each thumbnail is drawn from freshPoster(id), not from the poster being edited, so edits do not
 * show here. The drawing is hidden from screen readers because the label beneath it already names
 * the button. Pressing the template already chosen calls onChoose as well.
 */
export function Templates({
  templateId,
  onChoose,
}: {
  templateId: PosterTemplateId;
  onChoose: (id: PosterTemplateId) => void;
}) {
  return (
    <ControlSection title="主题版式">
      <div className="grid grid-cols-3 gap-2">
        {posterTemplateIds.map((id) => {
          const isChosen = id === templateId;
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isChosen}
              onClick={() => onChoose(id)}
              className={classNames(
                'flex flex-col gap-1 text-center text-note',
                isChosen ? 'font-semibold text-primary' : 'text-ink-2 hover:text-ink',
              )}
            >
              <PosterDrawing
                poster={freshPoster(id)}
                aria-hidden="true"
                className={classNames(
                  'h-auto w-full rounded-control border',
                  isChosen ? 'border-primary ring-1 ring-primary' : 'border-line-strong',
                )}
              />
              {posterTemplates[id].label}
            </button>
          );
        })}
      </div>
    </ControlSection>
  );
}

/**
 * The keys are the values stored in the poster and the order is that of the menu. PageStyle casts
 * the chosen key to the document's type, so a key added here must be one that the type knows.
 */
const borderStyles = { none: '无边框', double: '双线边框', dotted: '点状边框' };

/**
 * Choosing "none" takes away the colour field but sends only borderStyle. The poster's borderColor
 * is left as it was, and shows again once another style is picked.
 */
export function PageStyle({
  poster: { orientation, background, borderStyle, borderColor },
  onChange,
}: {
  poster: PosterDocument;
  onChange: (change: Partial<PosterDocument>) => void;
}) {
  return (
    <ControlSection title="纸张与边框">
      <Segmented
        ariaLabel="纸张方向"
        value={orientation}
        options={(['portrait', 'landscape'] as const).map((value) => ({ value, label: posterSizes[value].label }))}
        onChange={(value) => onChange({ orientation: value })}
        className="flex w-full *:flex-1"
      />
      <div className="grid grid-cols-[1fr_2fr_1fr] gap-2">
        <Field label="背景颜色">
          <ColourInput label="板报背景颜色" value={background} onChange={(value) => onChange({ background: value })} />
        </Field>
        <Field label="边框样式">
          <Select
            value={borderStyle}
            onChange={({ target }) => onChange({ borderStyle: target.value as PosterDocument['borderStyle'] })}
          >
            {Object.entries(borderStyles).map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        {borderStyle === 'none' ? null : (
          <Field label="边框颜色">
            <ColourInput label="边框颜色" value={borderColor} onChange={(value) => onChange({ borderColor: value })} />
          </Field>
        )}
      </div>
    </ControlSection>
  );
}

/**
 * Names a chip after the first line of its text, cut to 12 characters. Spreading the string splits
 * it by code point, so the cut cannot halve an emoji made of a surrogate pair. For example, "
 * 读书节\n四月" becomes "读书节", while a blank first line gives the fallback even when later lines hold
 * words.
 */
const chipText = (text: string) => [...(text.split('\n', 1)[0] ?? '').trim()].slice(0, 12).join('') || '空白文字';

export function Layers({
  elements,
  selectedId,
  onSelect,
  onAdd,
}: {
  elements: PosterTextElement[];
  selectedId: string | undefined;
  onSelect: (id: string) => void;
  onAdd: () => void;
}) {
  // Uses >= rather than ===, so a poster that somehow holds more than the limit also blocks
  // adding.
  const isFull = elements.length >= MOST_LAYERS;
  return (
    <ControlSection
      title="文字图层"
      action={
        <Button variant="secondary" size="sm" disabled={isFull} onClick={onAdd}>
          <Plus />
          添加文字
        </Button>
      }
    >
      {isFull ? <p className="text-ink-3 text-note">一张板报最多 {MOST_LAYERS} 个文字图层。</p> : null}
      {elements.length > 0 ? (
        <div className="flex flex-wrap gap-2">
          {elements.map(({ id, text }) => (
            <Chip key={id} pressed={id === selectedId} onClick={() => onSelect(id)}>
              {chipText(text)}
            </Chip>
          ))}
        </div>
      ) : null}
    </ControlSection>
  );
}
