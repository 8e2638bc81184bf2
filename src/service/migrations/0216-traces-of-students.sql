-- What reminds of something on a display goes with the last student for whom it was.
create function delete_reminder_for_nobody() returns trigger language plpgsql as $$
begin
  delete from display_reminders
  where id = old.reminder_id
    and not exists (select from display_reminder_recipients where reminder_id = old.reminder_id);
  return null;
end $$;
create trigger reminder_for_nobody after delete on display_reminder_recipients
  for each row execute function delete_reminder_for_nobody();
delete from display_reminders r
where not exists (select from display_reminder_recipients where reminder_id = r.id);

-- Notices name the student, or the follow-up, that they are about, and go with it. Some are about nobody any more.
create index notifications_subject on notifications ((coalesce(payload ->> 'studentId', payload ->> 'followupId')))
  where coalesce(payload ->> 'studentId', payload ->> 'followupId') is not null;
delete from notifications n
where payload ? 'studentId' and not exists (select from students where id::text = n.payload ->> 'studentId');
delete from notifications n
where payload ? 'followupId' and not exists (select from followups where id::text = n.payload ->> 'followupId');
