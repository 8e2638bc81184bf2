-- For what a file stays beyond its time: a todo or a note that only a browser knows of.
alter table courseware_files add kept_for text check (kept_for in ('TODO', 'NOTE'));
update courseware_files file set kept_for = case
  when exists (
    select from personal_tasks task
    where task.user_id = file.user_id and strpos(task.attachments::text, file.id::text) > 0
  ) then 'TODO' else 'NOTE' end
where keep;
alter table courseware_files drop column keep;
