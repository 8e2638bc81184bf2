-- A grant for a class's tasks goes with the teacher. Where only the last day of her work has passed it rests.
delete from checkin_grants held
where not exists (
    select from class_staff staff
    where staff.class_id = held.class_id and staff.user_id = held.user_id and staff.status = 'ACTIVE')
  and not exists (
    select from teaching_assignments given
    join teacher_profiles teacher on teacher.id = given.teacher_profile_id
    where given.class_id = held.class_id and teacher.principal_id = held.user_id and given.ended_at is null);

-- A private follow-up is told to its creator alone. Reminders of some went to those in charge of the class.
delete from notifications notice using followups followup
where notice.payload ->> 'followupId' = followup.id::text
  and not followup.is_shared and notice.user_id <> followup.created_by;
