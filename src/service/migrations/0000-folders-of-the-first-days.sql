-- In the first days some of the files below were changed after they had run. A folder from then gets what they make
-- today, before anything else builds on it; any other stays as it is.
do $repair$
begin
  -- The first file was short, and nothing wrote into its one table: all of it runs again.
  if to_regclass('audit_events') is not null and to_regclass('grants') is null then
    drop table audit_events;
    delete from migrations where name = '0001-kernel';
  end if;
  alter table if exists jobs drop column if exists last_error;
  alter table if exists users drop column if exists last_active_at;
  alter table if exists sessions drop column if exists remembered;
  alter table if exists accounts
    drop column if exists name, drop column if exists display_name, drop column if exists avatar_url;
  alter table if exists notifications alter column received_at set default clock_timestamp();

  if to_regclass('scores') is not null and to_regclass('exam_classes') is null then
    alter table scores drop column objective_score, drop column subjective_score, drop column standard_score;
    alter table score_import_rows
      drop column status, alter column action drop not null, alter column action drop default;
    create table exam_classes (
      exam_id uuid not null references exams on delete cascade,
      class_id uuid not null,
      score_count integer not null,
      primary key (exam_id, class_id)
    );
    insert into exam_classes select exam_id, class_id, count(*) from scores where status <> 'MISSING' group by 1, 2;
    create function count_exam_scores() returns trigger language plpgsql as $$
begin
  if tg_op <> 'INSERT' then
    update exam_classes set score_count = score_count - gone.scores
    from (select exam_id, class_id, count(*) as scores from old_rows where status <> 'MISSING' group by 1, 2) gone
    where exam_classes.exam_id = gone.exam_id and exam_classes.class_id = gone.class_id;
  end if;
  if tg_op <> 'DELETE' then
    insert into exam_classes
    select exam_id, class_id, count(*) from new_rows where status <> 'MISSING' group by 1, 2 order by 1, 2
    on conflict (exam_id, class_id) do update set score_count = exam_classes.score_count + excluded.score_count;
  end if;
  return null;
end $$;
    create trigger scores_added after insert on scores
      referencing new table as new_rows for each statement execute function count_exam_scores();
    create trigger scores_changed after update on scores
      referencing old table as old_rows new table as new_rows for each statement execute function count_exam_scores();
    create trigger scores_removed after delete on scores
      referencing old table as old_rows for each statement execute function count_exam_scores();
  end if;

  if to_regclass('checkin_submissions') is not null and to_regproc('forget_checkin_picture') is null then
    create function forget_checkin_picture() returns trigger language plpgsql as $$
begin
  if tg_op = 'DELETE' or new.picture_id is distinct from old.picture_id then
    update file_objects set expires_at = now() where id = old.picture_id;
  end if;
  return null;
end $$;
    create trigger checkin_submissions_forget_picture after delete or update of picture_id on checkin_submissions
      for each row when (old.picture_id is not null) execute function forget_checkin_picture();
  end if;

  if to_regclass('class_rewards') is not null and not exists (
    select from pg_attribute where attrelid = to_regclass('class_rewards') and attname = 'sequence'
  ) then
    alter table class_rewards add column sequence integer;
    update class_rewards set sequence = place
    from (select id, row_number() over (order by created_at, id) as place from class_rewards) as placed
    where placed.id = class_rewards.id;
    alter table class_rewards
      alter column sequence set not null, alter column sequence add generated always as identity;
    perform setval(pg_get_serial_sequence('class_rewards', 'sequence'), (select count(*) + 1 from class_rewards), false);
    drop index class_rewards_class;
    create index class_rewards_class on class_rewards (class_id);
  end if;

  if to_regclass('displays') is not null and to_regclass('display_frames') is null then
    alter table displays
      drop column frame, drop column frame_type, drop column frame_command_id, drop column framed_at;
    create table display_frames (
      display_id uuid primary key references displays on delete cascade,
      command_id uuid not null,
      type text not null,
      bytes bytea not null,
      made_at timestamptz not null default now()
    );
  end if;

  if to_regclass('circle_invitations') is not null then
    drop table circle_invitations;
    alter table circle_resource_files
      add column circle_id uuid references organizations on delete cascade, add column size bigint;
    update circle_resource_files f set circle_id = r.circle_id, size = o.size
    from circle_resources r, file_objects o where r.id = f.resource_id and o.id = f.id;
    alter table circle_resource_files alter column circle_id set not null, alter column size set not null;
    create index circle_resource_files_space on circle_resource_files (circle_id) include (size);
  end if;

  if to_regclass('usage_days') is not null and to_regclass('usage_events_actions') is null then
    create index usage_events_actions on usage_events (event_name, at) include (user_id, result)
      where event_name <> 'page_view';
  end if;
end $repair$;
