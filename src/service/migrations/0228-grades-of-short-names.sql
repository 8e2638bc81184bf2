-- 七（1）班, 八(2)班 and 九3班 tell their grade, too. A class that bears such a name and has none stood apart from its own.
update classes set grade_level_id = level.id
from grade_levels level
where classes.grade_level_id is null
  and level.account_id = classes.account_id
  and level.name in ('七年级', '八年级', '九年级')
  and classes.name ~ ('(?<!十)' || left(level.name, 1) || ' ?[（(]? ?[0-9]');
