-- A teacher bears her name herself: here it stayed as it was on the day when she joined the school.
alter table teacher_profiles drop column display_name;
