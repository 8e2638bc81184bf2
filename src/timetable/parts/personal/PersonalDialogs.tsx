import type { CourseSchool, WeekStartDay } from '../../contract.ts';
import type { PersonalTimetableEntry } from '../../model/personal-entry.ts';
import { useTeacherSubject } from '../use-teacher-subject.ts';
import { AssistantImportDialog } from './AssistantImportDialog.tsx';
import { ClassLessonsDialog } from './ClassLessonsDialog.tsx';
import { PersonalCourseEditor } from './course-editor/PersonalCourseEditor.tsx';
import type { Slot } from './PersonalWeek.tsx';
import { SlotDialog } from './SlotDialog.tsx';
import { TimetableClassesDialog } from './TimetableClassesDialog.tsx';
import type { PersonalTimetable } from './use-personal-timetable.ts';

export type PersonalDialog =
  | { kind: 'course'; entry: PersonalTimetableEntry }
  | { kind: 'slot'; slot: Slot }
  | { kind: 'class-lessons' }
  | { kind: 'assistant' }
  | { kind: 'classes' };

interface PersonalDialogsProps {
  dialog: PersonalDialog;
  open: boolean;
  onClose: () => void;
  onOpen: (dialog: PersonalDialog) => void;
  timetable: PersonalTimetable;
  shownSchool: CourseSchool;
  weekStart: WeekStartDay;
}

/** All that the personal timetable opens. Whatever saves closes as the save begins. */
export function PersonalDialogs(props: PersonalDialogsProps) {
  const { dialog, open, onClose, onOpen, timetable, shownSchool, weekStart } = props;
  const { entries, schools, isSaving, save } = timetable;
  const teacherSubject = useTeacherSubject();
  const shared = { open, isSaving, onClose };

  switch (dialog.kind) {
    case 'course':
      return (
        <PersonalCourseEditor
          {...shared}
          entry={dialog.entry}
          entries={entries}
          schools={schools}
          weekStart={weekStart}
          teacherSubject={teacherSubject}
          onSave={(entry) => {
            const isStored = entries.some(({ id }) => id === entry.id);
            save(isStored ? entries.map((one) => (one.id === entry.id ? entry : one)) : [...entries, entry], onClose);
          }}
          onDelete={(id) =>
            save(
              entries.filter((one) => one.id !== id),
              onClose,
            )
          }
        />
      );
    case 'slot':
      return (
        <SlotDialog
          {...shared}
          slot={dialog.slot}
          schools={schools}
          shownSchool={shownSchool}
          teacherSubject={teacherSubject}
          onSave={(entry) => save([...entries, entry], onClose)}
        />
      );
    case 'class-lessons':
      return (
        <ClassLessonsDialog {...shared} onOpen={onOpen} onAdd={(added) => save([...entries, ...added], onClose)} />
      );
    case 'assistant':
      return <AssistantImportDialog {...shared} schools={schools} onReplace={(next) => save(next, onClose)} />;
    case 'classes':
      return <TimetableClassesDialog open={open} onClose={onClose} />;
  }
}
