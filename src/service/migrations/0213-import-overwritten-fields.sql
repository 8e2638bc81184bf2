-- How many values the precheck announced to replace: an import that would replace more by now has to be checked anew.
alter table import_tasks add column overwritten_fields integer;
