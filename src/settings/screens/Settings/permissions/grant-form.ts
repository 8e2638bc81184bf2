/*
 * Describes the state of the grant form and the pure steps that change it. A form starts blank or
 * from an existing grant, is replaced by withRole and withAbility, and is turned into request
 * fields by grantedBy.
 */
import {
  type CadreGrant,
  CadreGrantAbilities,
  CadreGrantDefaultAbilities,
  type CadreGrantRole,
} from '#class_org/contract/cadre-grants.ts';

export interface GrantForm {
  /** The grant that is changed; null for a new one. */
  edited: CadreGrant | null;
  role: CadreGrantRole;
  /**
   * Empty when no subject is chosen; it counts only for COURSE_REP.
   */
  subjectId: string;
  abilities: readonly string[];
  /** Days from the save; empty: without an end. */
  days: string;
}

export const expiryChoices = [
  { days: '', label: '长期有效' },
  { days: '7', label: '7 天' },
  { days: '30', label: '30 天' },
  { days: '180', label: '本学期（180 天）' },
];

export const newGrantForm: GrantForm = {
  edited: null,
  role: 'MONITOR',
  subjectId: '',
  abilities: CadreGrantDefaultAbilities.MONITOR,
  days: '',
};

/**
 * The form holds a length and not a date, so a grant with an end opens on the 30-day choice.
 */
export const formOfGrant = (grant: CadreGrant): GrantForm => ({
  edited: grant,
  role: grant.role,
  subjectId: grant.subjectId ?? '',
  abilities: grant.abilities,
  days: grant.expiresAt ? '30' : '',
});

/**
 * Drops the subject for other roles, so a hidden field keeps no stale value.
 */
export const withRole = (form: GrantForm, role: CadreGrantRole): GrantForm => ({
  ...form,
  role,
  abilities: CadreGrantDefaultAbilities[role],
  subjectId: role === 'COURSE_REP' ? form.subjectId : '',
});

export const withAbility = (form: GrantForm, ability: string, isGiven: boolean): GrantForm => ({
  ...form,
  abilities: isGiven ? [...form.abilities, ability] : form.abilities.filter((one) => one !== ability),
});

/** What is sent of the form. */
export function grantedBy({ role, subjectId, abilities, days }: GrantForm) {
  // Filtering the catalogue puts abilities in its order and drops unknown or repeated ones. For
  // days '7' the end is now plus 7 × 86,400,000 = 604,800,000 ms.
  return {
    role,
    subjectId: role === 'COURSE_REP' ? subjectId : null,
    abilities: CadreGrantAbilities.map(({ value }) => value).filter((value) => abilities.includes(value)),
    expiresAt: days ? new Date(Date.now() + Number(days) * 86_400_000).toISOString() : null,
  };
}

/**
 * An ability outside the catalogue shows its raw value.
 */
export const cadreAbilityLabel = (ability: string): string =>
  CadreGrantAbilities.find(({ value }) => value === ability)?.label ?? ability;
