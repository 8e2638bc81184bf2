/*
 * Edits the style of one text layer of a poster. The values shown come from the layer passed in,
 * and each control answers with a partial change that the parent is to merge; nothing is altered
 * in place. Stroke colour and stroke width are kept in step, so that a change to one may carry the
 * other with it. Choice and NumberSlider adapt the shared select and slider to this pattern.
 */
import { Trash2 } from 'lucide-react';
import { useId } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Slider } from '#core/kit/Slider.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useComposedText } from '#core/kit/use-composed-text.ts';
import { fontSizes, MOST_LETTERS, type PosterTextElement, strokeWidths } from '../../model/poster/poster-document.ts';
import { ColourInput, ControlSection } from './poster-controls.tsx';

const fonts = { 'sans-serif': '黑体', serif: '宋体', cursive: '手写风' };
const anchors = { start: '左对齐', middle: '居中', end: '右对齐' };

const WHITE = '#ffffff';

/**
 * The stroke can be switched on in three ways, each with its own starting width. Choosing a stroke
 * colour while the width is 0 sets the width to 6, whereas a width of 3 stays 3. The button starts
 * at white and 8, and the width slider uses the width it was pulled to. A transparent stroke is
 * shown as white in the colour input, which needs a real colour to display.
 */
export function LayerStyle({
  layer: { text, fontFamily, fontSize, letterSpacing, fill, stroke, strokeWidth, x, y, anchor },
  onChange,
  onDelete,
}: {
  layer: PosterTextElement;
  onChange: (change: Partial<PosterTextElement>) => void;
  onDelete: () => void;
}) {
  // The text is cut to MOST_LETTERS here as well as by the textarea's maxLength, so the limit also
  // holds for text that reaches this callback by another way than typing.
  const composed = useComposedText(text, (typed) => onChange({ text: typed.slice(0, MOST_LETTERS) }));
  // The width alone decides whether there is a stroke; the colour is not asked.
  const hasStroke = strokeWidth > 0;

  // Keeps width and colour together in one change. Pulling a transparent stroke from 0 to 3 gives
  // white at 3, while a red stroke pulled from 3 to 5 stays red. Going back to 0 makes it
  // transparent, so the earlier colour is forgotten and the next pull starts from white.
  function widen(width: number) {
    if (width === 0) onChange({ strokeWidth: 0, stroke: 'transparent' });
    else onChange({ strokeWidth: width, stroke: stroke === 'transparent' ? WHITE : stroke });
  }

  return (
    <ControlSection
      title="文字样式"
      action={
        <Button once variant="ghost" size="sm" onClick={onDelete}>
          <Trash2 />
          删除图层
        </Button>
      }
    >
      <Field label="文字内容">
        <Textarea data-unwatched rows={3} maxLength={MOST_LETTERS} {...composed} />
      </Field>
      <p className="-mt-2 text-right text-ink-3 text-note">
        {text.length} / {MOST_LETTERS}
      </p>
      <div className="grid grid-cols-2 gap-3">
        <Field label="字体">
          <Choice options={fonts} value={fontFamily} onChange={(value) => onChange({ fontFamily: value })} />
        </Field>
        <Field label="对齐">
          <Choice options={anchors} value={anchor} onChange={(value) => onChange({ anchor: value })} />
        </Field>
        <NumberSlider
          label="字号"
          value={fontSize}
          {...fontSizes}
          onChange={(value) => onChange({ fontSize: value })}
        />
        <NumberSlider
          label="字间距"
          value={letterSpacing}
          {...strokeWidths}
          onChange={(value) => onChange({ letterSpacing: value })}
        />
        <NumberSlider
          label="水平位置"
          unit="%"
          value={x}
          min={5}
          max={95}
          onChange={(value) => onChange({ x: value })}
        />
        <NumberSlider
          label="垂直位置"
          unit="%"
          value={y}
          min={8}
          max={94}
          onChange={(value) => onChange({ y: value })}
        />
      </div>
      <div className="grid grid-cols-[1fr_1fr_2fr] gap-3">
        <Field label="文字颜色">
          <ColourInput label="文字颜色" value={fill} onChange={(value) => onChange({ fill: value })} />
        </Field>
        <Field label="描边颜色">
          <ColourInput
            label="文字描边颜色"
            value={stroke === 'transparent' ? WHITE : stroke}
            onChange={(value) => onChange({ stroke: value, strokeWidth: strokeWidth || 6 })}
          />
        </Field>
        <NumberSlider label="描边宽度" value={strokeWidth} {...strokeWidths} onChange={widen} />
      </div>
      <Button
        variant="secondary"
        block
        aria-pressed={hasStroke}
        onClick={() =>
          onChange(hasStroke ? { stroke: 'transparent', strokeWidth: 0 } : { stroke: WHITE, strokeWidth: 8 })
        }
      >
        {hasStroke ? '关闭文字描边' : '应用文字描边'}
      </Button>
    </ControlSection>
  );
}

/**
 * Props beyond the three declared are handed on to the Select, before value and onChange so that
 * they cannot replace those two.
 */
function Choice<Value extends string>({
  options,
  value,
  onChange,
  ...rest
}: {
  /**
   * The keys are the stored values and the texts are what the user sees. The casts below hold
   * because the options are made from these very keys; TypeScript sees only strings in
   * Object.entries and in the event.
   */
  options: Record<Value, string>;
  value: Value;
  onChange: (value: Value) => void;
}) {
  return (
    <Select {...rest} value={value} onChange={(event) => onChange(event.target.value as Value)}>
      {(Object.entries(options) as [Value, string][]).map(([option, label]) => (
        <option key={option} value={option}>
          {label}
        </option>
      ))}
    </Select>
  );
}

/** After a drag the value may be a fraction, and lie beyond the slider's ends. */
function NumberSlider({
  label,
  unit = '',
  value,
  onChange,
  ...range
}: {
  /**
   * With a unit the number is shown whole, so 49.6 reads `50%`. Without one it keeps at most one
   * decimal: 41.27 reads 41.3, and 42 reads 42 because Number drops the trailing zero. Only the
   * display is rounded, not the value itself.
   */
  label: string;
  unit?: string;
  value: number;
  min: number;
  max: number;
  onChange: (value: number) => void;
}) {
  // Several of these sliders stand on the page at once, so each needs an id of its own to tie its
  // label to it.
  const id = useId();
  return (
    <div className="min-w-0">
      <label htmlFor={id} className="flex justify-between gap-1 text-small">
        {label}{' '}
        <span className="text-ink">
          {unit ? Math.round(value) : Number(value.toFixed(1))}
          {unit}
        </span>
      </label>
      <Slider id={id} step={1} {...range} value={value} onChange={(event) => onChange(event.target.valueAsNumber)} />
    </div>
  );
}
