-- A note alone is no mark: then the student stands as was handed in.
alter table assignment_states alter column status drop not null;

-- Homework pressed back to "not recorded" no longer hides what was handed in after that.
update assignment_states set status = null
from checkin_tasks task, checkin_submissions submission
where task.id = assignment_states.task_id and task.task_type = 'ASSIGNMENT' and assignment_states.status = 'UNRECORDED'
  and submission.task_id = assignment_states.task_id and submission.student_id = assignment_states.student_id
  and submission.status in ('SUBMITTED', 'APPROVED') and submission.submitted_at > assignment_states.updated_at;

-- In a chain check-in only submissions count: who was ticked in the register has confirmed.
insert into checkin_submissions (task_id, student_id, status, submitted_at, payload, updated_at)
select state.task_id, state.student_id, 'SUBMITTED', state.updated_at, '{}', state.updated_at
from assignment_states state join checkin_tasks task on task.id = state.task_id
where task.is_chain and task.mode = 'ONE_CLICK' and state.status = 'COMPLETED'
on conflict do nothing;

-- An archived exam is found nowhere: its code can be used again.
alter table exams drop constraint exams_account_id_code_key;
create unique index exams_code on exams (account_id, code) where status <> 'ARCHIVED';
