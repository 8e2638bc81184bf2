-- When lessons were counted anew, 第4节（社团） was taken for a name like 早读, and the lesson after it was called 第4节, too.
with periods as (
  select documents.id, row_number, period, btrim(period ->> 'label') as label,
    substring(btrim(period ->> 'label') from '^第(\d{1,2})节(?:课|课?\s*[（(].*)$')::integer as remarked
  from documents, jsonb_array_elements(body) with ordinality as listed (period, row_number)
  where kind = 'SCHOOL_PERIODS'
), numbered as (
  select *, label ~ '^第\d{1,2}节$' as is_plain,
    count(*) filter (where label ~ '^第\d{1,2}节$') over above as counted,
    count(*) filter (where label ~ '^第\d{1,2}节$' or remarked is not null) over above as number
  from periods
  window above as (partition by id order by row_number)
), renamed as (
  select id,
    jsonb_agg(
      case when is_plain then jsonb_set(period, '{label}', to_jsonb('第' || number || '节')) else period end
      order by row_number) as periods
  from numbered
  group by id
  having bool_or(is_plain and number > counted)
    and bool_and(case when is_plain then label = '第' || counted || '节' else coalesce(remarked = number, true) end)
)
update documents
set version = version + 1, body = periods
from renamed
where renamed.id = documents.id;
