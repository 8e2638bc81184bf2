-- Who is added to a follow-up later gets none of the notes written before.
alter table followup_students add column linked_at timestamptz not null default now();
update followup_students link
set linked_at = coalesce(
  (select max(created_at) from followup_events
   where followup_id = link.followup_id and type = 'MEMBERS_UPDATED'
     and payload -> 'added' ? link.student_id::text),
  (select created_at from followups where id = link.followup_id));
