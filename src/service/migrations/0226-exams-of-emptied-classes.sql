-- The exams of a class that was emptied from the bin are found by the students who have left it for another one. Those of
-- classes emptied before that was kept come back by their scores.
create temporary table lost on commit drop as
select scores.class_id, scores.student_id, exams.account_id, max(scores.class_name) as class_name,
  min(scores.created_at) as sat_at
from exam_classes sat
left join classes on classes.id = sat.class_id
join exams on exams.id = sat.exam_id
join scores on scores.exam_id = sat.exam_id and scores.class_id = sat.class_id
where (classes.id is null or (classes.status = 'RECYCLED' and classes.purge_after is null))
  and exists (
    select from class_memberships present
    where present.student_id = scores.student_id and present.class_type = 'CLASS' and present.status <> 'LEFT')
group by 1, 2, 3;

insert into classes (id, account_id, name, code, status)
select distinct on (class_id) class_id, account_id, class_name, '', 'RECYCLED' from lost
on conflict (id) do nothing;

insert into class_memberships (class_id, class_type, student_id, status, joined_at, left_at)
select class_id, 'CLASS', student_id, 'LEFT', sat_at, now() from lost
where not exists (
  select from class_memberships former where former.class_id = lost.class_id and former.student_id = lost.student_id);
