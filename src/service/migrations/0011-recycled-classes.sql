-- What lies in the recycle bin can be reached by nobody but through the bin itself.
alter view class_access rename to class_roles;
create view class_access as select * from class_roles where class_status <> 'RECYCLED';
