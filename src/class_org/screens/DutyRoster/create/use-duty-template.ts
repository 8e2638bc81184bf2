import { useSearchParams } from 'react-router';
import { useLoad } from '#core/request/load.tsx';
import { checkDutyTemplate } from '../../../client/duty-template.ts';

/** The template that the address names, if it does: a link from the resource centre. */
export function useDutyTemplate() {
  const [query] = useSearchParams();
  const slug = query.get('resource') ?? '';
  const revision = query.get('revision') ?? '';
  const load = useLoad(
    ['duty-template', slug, revision],
    (signal) => checkDutyTemplate(slug, revision, signal),
    slug !== '',
  );
  return { slug, ...load };
}

export type DutyTemplateLoad = ReturnType<typeof useDutyTemplate>;
