/*
 * Lists the students, groups and seats that a template refers to and lets the teacher pick their
 * counterparts in the target class. TemplateReferences resolves the source names from the current
 * class, and Reference draws one row from the mapping that the parent calculated. A pick goes up
 * through onChoose and comes back as a new mapping, so no row decides by itself whether it is
 * resolved.
 */
import { useMemo } from 'react';
import { Select } from '#core/kit/Select.tsx';
import type { SeatRuleSettings } from '../../../model/custom-rules.ts';
import {
  collectTemplateIdReferences,
  type ReferenceMapping,
  referenceKindLabel,
  type TemplateIdReference,
  type TemplateMapping,
  type TemplateTargetClass,
  targetOptionsOfKind,
  templateTargetOf,
} from '../../../model/rule-templates.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

interface ReferencesProps {
  /**
   * Used here just to list the references; the other props pass through to each row unchanged.
   */
  template: SeatRuleSettings;
  target: TemplateTargetClass;
  mapping: TemplateMapping;
  /** Made by hand, by the key of the reference. */
  choices: ReferenceMapping;
  /**
   * The targetId is an empty string when the placeholder option is picked again.
   */
  onChoose: (key: string, targetId: string) => void;
}

/** Everybody and everything that a template names, and who stands for it in the other class. */
export function TemplateReferences({ template, ...mapped }: ReferencesProps) {
  const { currentClass, draft } = useSeatingWorkbench();
  const { students, layout } = draft.input;
  // Brings the current class into the same shape as a target class, so nameIn can look up names on
  // either side.
  const source = useMemo(() => templateTargetOf(currentClass, students, layout), [currentClass, students, layout]);
  return (
    <section aria-label={`ID 匹配 · ${mapped.target.name}`} className="border-line-strong border-y border-dashed py-3">
      <h4 className="font-semibold text-ink">ID 匹配 · {mapped.target.name}</h4>
      <p className="text-ink-3 text-note">同一 ID 会自动精确匹配；其他对象必须手动指定，不会按姓名猜测。</p>
      <ul aria-label="模板 ID 映射列表" className="mt-2 flex flex-col gap-3">
        {collectTemplateIdReferences(template).map((reference) => (
          <li key={reference.key}>
            <Reference reference={reference} sourceName={nameIn(source, reference)} {...mapped} />
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Falls back to the id itself if the class has no such object. A template naming a student who is
 * not in the current class thus shows the bare id instead of an empty label.
 */
const nameIn = (
  place: TemplateTargetClass,
  { kind, sourceId }: Pick<TemplateIdReference, 'kind' | 'sourceId'>,
): string => targetOptionsOfKind(place, kind).find(({ id }) => id === sourceId)?.name ?? sourceId;

function Reference({
  reference,
  sourceName,
  target,
  mapping,
  choices,
  onChoose,
}: Omit<ReferencesProps, 'template'> & { reference: TemplateIdReference; sourceName: string }) {
  const { key, kind, sourceId } = reference;
  const label = referenceKindLabel(kind);
  const options = targetOptionsOfKind(target, kind);
  // Equal to sourceId if the target class knows the same id; the row then shows the match and
  // offers no selection.
  const mappedId = mapping.mappedIds[key];
  // The select shows mappedId first, then this choice, then the placeholder, so a pick that did
  // not lead to a mapping is not forgotten.
  const choice = choices[key];
  const problem = mapping.unresolved.find((one) => one.key === key);
  // The order matters. A duplicate comes first because each pick may be valid on its own; next
  // comes a class with nothing to pick from, where advice to choose would be no help. After that a
  // remaining choice must be one that no longer fits, while an empty or absent one means that
  // nothing was picked. The text is shown only if there is a problem.
  const problemText =
    problem?.reason === 'duplicate-target'
      ? '多个来源对象映射到了同一目标对象，请分别调整。'
      : options.length === 0
        ? `目标班级没有可映射的${label}，无法应用此模板。`
        : choice
          ? '所选目标 ID 已不在当前班级中，请重新选择。'
          : '此来源 ID 在目标班级不存在，请明确选择对应对象。';
  return (
    <>
      <p className="text-ink">
        {label}：{sourceName}
      </p>
      <p className="truncate text-ink-3 text-note" title={sourceId}>
        来源 ID：{sourceId}
      </p>
      {mappedId === sourceId ? (
        <p className="text-good text-note">已按相同 ID 匹配：{nameIn(target, { kind, sourceId })}</p>
      ) : (
        <>
          <Select
            aria-label={`将来源${label} ${sourceId} 映射到目标对象`}
            aria-invalid={problem ? true : undefined}
            value={mappedId ?? choice ?? ''}
            disabled={options.length === 0}
            onChange={({ target: field }) => onChoose(key, field.value)}
          >
            <option value="">选择目标{label}</option>
            {options.map(({ id, name }) => (
              <option key={id} value={id}>
                {name} · {id}
              </option>
            ))}
          </Select>
          {mappedId && <p className="text-note">已手动映射到：{nameIn(target, { kind, sourceId: mappedId })}</p>}
          {problem && (
            <p role="alert" className="text-bad text-note">
              {problemText}
            </p>
          )}
        </>
      )}
    </>
  );
}
