import { Plus, Trash2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useUnsavedWork } from '#core/page/unsaved-work.ts';
import { readPeriods, type Versioned } from '../../../client/school-calendar.ts';
import {
  type DayPart,
  dayParts,
  LONGEST_PERIOD_LABEL,
  MOST_PERIODS,
  type PeriodDefinition,
} from '../../../contract.ts';
import {
  breakLabelsToEditorForm,
  breakLabelsToStoredForm,
  dayPartLabels,
  normalizePeriodList,
  renamePeriod,
  usualPeriods,
  validatePeriodList,
} from '../../../model/periods.ts';
import { LessonsQuestionDialog } from '../../../parts/LessonsQuestionDialog.tsx';
import { useStoredPeriods } from '../../../parts/use-stored-periods.ts';
import { useSaveState } from './save-state.tsx';
import { useSavedElsewhere } from './use-saved-elsewhere.ts';

const INVALID = '每个节次都需要 1 至 30 的序号、名称与有效的开始/结束时间（结束需晚于开始）';

const hourAndMinute = (time: string) => time.slice(0, 5);

/** A row stays itself when its number changes. */
interface EditedPeriod extends PeriodDefinition {
  /** Its number in the list as it was read; null for an added one. */
  formerNo: number | null;
}

const toEditorRows = (stored: readonly PeriodDefinition[]): EditedPeriod[] =>
  breakLabelsToEditorForm(
    stored.map((period) => ({
      ...period,
      formerNo: period.periodNo,
      startTime: hourAndMinute(period.startTime),
      endTime: hourAndMinute(period.endTime),
    })),
  );

/** A deleted row leaves a gap until the others are numbered anew: `numbered` is the list that gave them their names. */
const numberedNow = (rows: EditedPeriod[]) => ({ rows, numbered: rows });

export function PeriodSettings({ stored }: { stored: Versioned<PeriodDefinition[]> }) {
  const [{ rows, numbered }, setList] = useState(() => numberedNow(toEditorRows(stored.content)));
  const { newer, begin, formerOfUsual, save: store, question } = useStoredPeriods(stored);
  const [savedRows, setSavedRows] = useState(rows);
  const { isSaving, badge, forget, refuse, save } = useSaveState();
  const list = useRef<HTMLOListElement>(null);
  const [addedCount, setAddedCount] = useState(0);
  useUnsavedWork(rows !== savedRows);
  useSavedElsewhere(rows !== savedRows, readPeriods, show);

  function show(periods: Versioned<PeriodDefinition[]>) {
    const fresh = toEditorRows(periods.content);
    begin(periods);
    setList(numberedNow(fresh));
    setSavedRows(fresh);
  }

  useEffect(() => {
    // The new row stands below the others, often out of sight, and lacks its times.
    if (addedCount > 0) list.current?.querySelector<HTMLElement>('li:last-child [type="time"]')?.focus();
  }, [addedCount]);

  const setRows = (changed: EditedPeriod[]) => setList({ rows: changed, numbered });
  const change = (changed: EditedPeriod, fields: Partial<PeriodDefinition>) =>
    setRows(rows.map((row) => (row === changed ? { ...row, ...fields } : row)));

  function add() {
    if (rows.length === MOST_PERIODS) return setList(numberedNow(normalizePeriodList(rows, numbered)));
    const unnamed = { periodNo: 0, label: '', startTime: '', endTime: '', breakLabel: null, formerNo: null };
    const added: EditedPeriod = { ...unnamed, dayPart: 'AFTERNOON' };
    setList(numberedNow(normalizePeriodList([...rows, added], numbered)));
    setAddedCount(addedCount + 1);
  }

  function loadPreset() {
    const former = formerOfUsual();
    setList(numberedNow(usualPeriods.map((period, index) => ({ ...period, formerNo: former[index] ?? null }))));
    forget();
  }

  function savePeriods() {
    if (rows.length === 0) return refuse('请至少保留一个节次');
    if (!validatePeriodList(rows)) return refuse(INVALID);
    const normalized = normalizePeriodList(rows, numbered);
    return save(async () => {
      await store(
        breakLabelsToStoredForm(normalized).map(({ formerNo: _, ...period }) => period),
        normalized.map(({ formerNo }) => formerNo),
      );
      const saved = normalized.map((row) => ({ ...row, formerNo: row.periodNo }));
      setSavedRows(saved);
      // What was typed meanwhile is not saved yet.
      setList((latest) =>
        latest.rows === rows
          ? numberedNow(saved)
          : { ...latest, rows: latest.rows.map((row) => inSaved(row, normalized)) },
      );
    }, '节次保存失败，请稍后重试');
  }

  return (
    <Sheet>
      <SheetHead title="节次设置">{badge}</SheetHead>
      <SheetPart className="flex flex-wrap gap-2 py-3">
        <Button variant="secondary" onClick={loadPreset}>
          载入默认预设（上午4节/下午4节）
        </Button>
        <Button variant="secondary" onClick={add}>
          <Plus />
          添加节次
        </Button>
        {newer ? (
          <Button variant="secondary" onClick={() => [show(newer), forget()]}>
            载入最新节次
          </Button>
        ) : null}
        <Button loading={isSaving} loadingText="保存节次" onClick={savePeriods} className="ml-auto max-md:w-full">
          保存节次
        </Button>
      </SheetPart>
      {rows.length === 0 ? (
        <SheetPart className="text-small">还没有节次，可载入「上午4节/下午4节」默认预设后再调整时间。</SheetPart>
      ) : (
        <ol ref={list} className="border-line border-t">
          {rows.map((row) => (
            <PeriodRow
              key={row.periodNo}
              row={row}
              onRename={(label) => setList(numberedNow(renamePeriod(rows, row, label, numbered)))}
              onChange={(fields) => change(row, fields)}
              onRemove={() => setRows(rows.filter((other) => other !== row))}
            />
          ))}
        </ol>
      )}
      {question ? <LessonsQuestionDialog {...question} /> : null}
    </Sheet>
  );
}

/** The same row, known by its number in the list that was saved meanwhile. */
function inSaved(row: EditedPeriod, saved: readonly EditedPeriod[]): EditedPeriod {
  const place = row.formerNo === null ? undefined : saved.find(({ formerNo }) => formerNo === row.formerNo);
  return { ...row, formerNo: place?.periodNo ?? null };
}

function PeriodRow({
  row,
  onRename,
  onChange,
  onRemove,
}: {
  row: PeriodDefinition;
  onRename: (label: string) => void;
  onChange: (fields: Partial<PeriodDefinition>) => void;
  onRemove: () => void;
}) {
  const { periodNo, label, startTime, endTime, dayPart } = row;
  // The school's settings know early mornings, too: such a row stays one.
  const offered = dayParts.filter((part) => part !== 'EARLY_MORNING' || part === dayPart);
  return (
    <li className="grid grid-cols-[20px_minmax(0,1fr)_88px_44px] items-center gap-x-3 gap-y-2 border-line border-b max-md:gap-x-2 px-5 py-1.5 last:border-b-0 max-md:px-4 max-md:py-3 md:grid-cols-[24px_minmax(0,320px)_272px_96px_36px]">
      <span role="img" aria-label={`节次序号 ${periodNo}`} className="text-right text-ink-3">
        {periodNo}
      </span>
      <TextInput
        value={label}
        maxLength={LONGEST_PERIOD_LABEL}
        placeholder="如：第1节"
        aria-label="节次名称"
        onChange={(event) => onRename(event.target.value)}
      />
      <span className="flex items-center gap-2 max-md:col-span-2 max-md:col-start-2 max-md:row-start-2">
        <TextInput
          type="time"
          value={startTime}
          aria-label="开始时间"
          onChange={(event) => onChange({ startTime: event.target.value })}
        />
        –
        <TextInput
          type="time"
          value={endTime}
          aria-label="结束时间"
          onChange={(event) => onChange({ endTime: event.target.value })}
        />
      </span>
      <Select
        value={dayPart}
        aria-label="时段"
        onChange={(event) => onChange({ dayPart: event.target.value as DayPart })}
        className="w-full max-md:col-start-3 max-md:row-start-1"
      >
        {offered.map((part) => (
          <option key={part} value={part}>
            {dayPartLabels[part]}
          </option>
        ))}
      </Select>
      <IconButton
        once
        label={`删除${label.trim() || '此节次'}`}
        onClick={onRemove}
        className="max-md:col-start-4 max-md:row-start-1"
      >
        <Trash2 />
      </IconButton>
    </li>
  );
}
