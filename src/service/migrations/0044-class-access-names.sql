-- A teacher's duties are listed with the names of their classes.
create or replace view class_access as
  select r.*, c.name as class_name
  from class_roles r
  left join classes c on c.id = r.class_id
  where r.class_status <> 'RECYCLED';
