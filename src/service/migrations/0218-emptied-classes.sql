-- Of a class that was emptied from the bin its name may stay, for what is kept of students who are in another class.
alter table classes drop constraint classes_check;
alter table classes add check (status = 'RECYCLED' or purge_after is null);
