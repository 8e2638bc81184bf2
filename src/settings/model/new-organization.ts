import type { Region, SchoolLookupRow } from '#school/contract.ts';
import {
  LONGEST_NAME,
  LONGEST_SLUG,
  type NewOrganization,
  newOrganization,
  SHORTEST_NAME,
  SHORTEST_SLUG,
} from '#school/contract.ts';

/** A school as it is being filled in. Name and identifier follow the chosen school until they are typed by hand. */
export interface OrganizationDraft {
  province: Region | null;
  city: Region | null;
  district: Region | null;
  /** The school is typed and not chosen. */
  isCustomSchool: boolean;
  school: SchoolLookupRow | null;
  customSchoolName: string;
  name: string;
  slug: string;
  isNameTyped: boolean;
  isSlugTyped: boolean;
}

export const emptyOrganization: OrganizationDraft = {
  province: null,
  city: null,
  district: null,
  isCustomSchool: false,
  school: null,
  customSchoolName: '',
  name: '',
  slug: '',
  isNameTyped: false,
  isSlugTyped: false,
};

/** Chinese characters stay: an identifier needs others, which nobody can guess. */
export function organizationSlugFromName(name: string): string {
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9\u4e00-\u9fff\s-]/g, '')
    .replace(/\s+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, LONGEST_SLUG);
  return slug || 'org';
}

function named(draft: OrganizationDraft, name: string): OrganizationDraft {
  if (draft.slug && draft.isSlugTyped) return { ...draft, name };
  return { ...draft, name, slug: organizationSlugFromName(name), isSlugTyped: false };
}

export const nameTyped = (draft: OrganizationDraft, name: string) => named({ ...draft, isNameTyped: true }, name);

export const slugTyped = (draft: OrganizationDraft, text: string): OrganizationDraft => ({
  ...draft,
  slug: text.toLowerCase().replace(/[^a-z0-9-]/g, ''),
  isSlugTyped: true,
});

export function schoolChosen(draft: OrganizationDraft, school: SchoolLookupRow): OrganizationDraft {
  const chosen = { ...draft, school, isCustomSchool: false };
  return draft.isNameTyped ? chosen : named({ ...chosen, isSlugTyped: false }, school.name);
}

export function customSchoolTyped(draft: OrganizationDraft, customSchoolName: string): OrganizationDraft {
  const typed = { ...draft, customSchoolName };
  return draft.isNameTyped ? typed : named(typed, customSchoolName);
}

export const isOrganizationNamed = ({ name, slug }: OrganizationDraft) =>
  name.trim().length >= SHORTEST_NAME && slug.trim().length >= SHORTEST_SLUG;

/** What is sent, or what is wrong. */
export function checkOrganization(draft: OrganizationDraft): NewOrganization | string {
  const { province, city, district, isCustomSchool, school, customSchoolName } = draft;
  const schoolName = isCustomSchool ? customSchoolName.trim() : school?.name;
  const organization = {
    name: draft.name.trim(),
    slug: draft.slug.trim(),
    ...(province && {
      region: {
        province: province.name,
        ...(city && { city: city.name }),
        ...(district && { district: district.name }),
      },
      ...(schoolName && { schoolName, isCustomSchool }),
    }),
  };
  const { name, slug } = newOrganization.shape;
  if (!name.safeParse(organization.name).success) return `组织名称须为 ${SHORTEST_NAME}-${LONGEST_NAME} 个字符`;
  if (!slug.safeParse(organization.slug).success)
    return `组织标识仅允许 ${SHORTEST_SLUG}-${LONGEST_SLUG} 位小写字母、数字和连字符`;
  return organization;
}
