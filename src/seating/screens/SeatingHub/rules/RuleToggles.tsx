/*
 * Shows a switch for each rule definition of one category, with its state read from the draft and
 * changes sent through `setToggle`. Sensitive rules also carry a badge that tells whether the
 * request already has a profile snapshot.
 */
import { Switch } from '#core/kit/Checkbox.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { SEATING_RULE_DEFINITIONS } from '../../../model/strategy-tables.ts';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** The rules of one kind that are switched on and off. */
export function RuleToggles({ category }: { category: 'basic' | 'advanced' }) {
  const { draft } = useSeatingWorkbench();
  const { setToggle } = useRuleChanges();
  // One answer for the whole request, so all sensitive rules show the same badge. It only informs:
  // without a snapshot a sensitive rule can still be switched on, and its badge then asks for
  // profiles.
  const hasProfiles = draft.input.request.profileSnapshotId !== null;
  // The definitions decide which rules appear and in what order; `key` links each to its flag in
  // `algorithmRules`.
  return (
    <ul className="grid gap-x-8 sm:grid-cols-2">
      {SEATING_RULE_DEFINITIONS.filter((rule) => rule.category === category).map(
        ({ key, label, description, sensitive }) => (
          <li key={key} className="flex items-center gap-3 py-2">
            <div className="min-w-0 flex-1">
              <p className="flex items-center gap-2 text-body text-ink">
                {label}
                {sensitive && (
                  <StatusBadge tone={hasProfiles ? 'success' : 'warning'}>
                    {hasProfiles ? '已授权' : '需画像'}
                  </StatusBadge>
                )}
              </p>
              <p className="text-note">{description}</p>
            </div>
            <Switch
              aria-label={`${label}规则开关`}
              checked={draft.algorithmRules[key]}
              onChange={({ target }) => setToggle(key, target.checked)}
            />
          </li>
        ),
      )}
    </ul>
  );
}
