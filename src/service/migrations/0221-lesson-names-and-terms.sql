-- Lessons were called by their row: after 早读 came 第2节. Rows with a name of their own no longer count. What a school has
-- typed stays, and where that is a higher 第N节, the count goes on from there.
with periods as (
  select documents.id, row_number, period, btrim(period ->> 'label') as label,
    btrim(period ->> 'label') = '第' || row_number || '节' as is_by_row
  from documents, jsonb_array_elements(body) with ordinality as listed (period, row_number)
  where kind = 'SCHOOL_PERIODS'
), numbered as (
  select *, count(*) filter (where is_by_row) over above as lessons,
    coalesce(
      substring(label from '^第(\d{1,2})节课?(?:\s*[（(].*)?$')::integer,
      array_position(
        string_to_array('第一节 第二节 第三节 第四节 第五节 第六节 第七节 第八节 第九节 第十节 第十一节 第十二节', ' '), label)
    ) as typed
  from periods
  window above as (partition by id order by row_number)
), counted as (
  select *, lessons + greatest(0, max(typed - lessons) filter (where not is_by_row) over above) as number
  from numbered
  window above as (partition by id order by row_number)
), renamed as (
  select id, bool_or(is_by_row and number < row_number) as is_changed,
    jsonb_agg(
      case when is_by_row and number < row_number
        then jsonb_set(period, '{label}', to_jsonb('第' || number || '节')) else period end
      order by row_number) as periods
  from counted
  group by id
)
update documents
set version = version + 1, body = periods
from renamed
where renamed.id = documents.id and is_changed;

-- A first day that was set to the next term and back kept the last day of that one. No term is as long: a fortnight before
-- the longer half of a school year, and one after it, are 240 days apart.
update documents
set version = version + 1,
  body = jsonb_set(body, '{semesterEndsOn}', to_jsonb(((body ->> 'semesterStartsOn')::date + 140)::text))
where kind = 'SCHOOL_TERM' and (body ->> 'semesterEndsOn')::date - (body ->> 'semesterStartsOn')::date > 240;
