import { attendanceEndpoints } from '#attendance/service/endpoints.ts';
import { forgetInReminders, remindOfFollowups } from '#attendance/service/followups/reminders.ts';
import { rollAnnouncements } from '#attendance/service/roll-announcement.ts';
import { attendanceSection, followupSection } from '#attendance/service/roster-sections.ts';
import { classOrgEndpoints } from '#class_org/service/endpoints.ts';
import { leaveCircles } from '#community/service/circles/leave-circles.ts';
import { communityEndpoints } from '#community/service/endpoints.ts';
import { forgetVisits } from '#community/service/public-resources/visits.ts';
import { purgeClosedResources } from '#community/service/resources/resource-files.ts';
import { locateTeachers } from '#console/analytics/service/locations/locate-teachers.ts';
import { storeUsage } from '#console/analytics/service/store-usage.ts';
import { watchErrors } from '#console/service/alerts/watch-errors.ts';
import { consoleEndpoints } from '#console/service/endpoints.ts';
import { leaveDirectory, renewActiveFacts, renewAllFacts } from '#console/service/people/facts.ts';
import { accountDeletion, clearDeletedAccounts } from '#core/service/account-deletion.ts';
import { coreEndpoints } from '#core/service/endpoints.ts';
import { forgetSignIns } from '#core/service/forget-sign-ins.ts';
import { forgetTelemetry } from '#core/service/forget-telemetry.ts';
import { leaveSchools } from '#core/service/leave-schools.ts';
import { maySeePicture } from '#display/service/announcements/pictures.ts';
import { tellOfFormerLeaders } from '#display/service/displays/former-leaders.ts';
import { displayEndpoints } from '#display/service/endpoints.ts';
import { forgetDisplayTraces } from '#display/service/forget-traces.ts';
import { homeworkSection } from '#grades/service/checkin/roster-section.ts';
import { gradesEndpoints } from '#grades/service/endpoints.ts';
import { forgetScoreSheets } from '#grades/service/score-import/score-imports.ts';
import { forgetHonourDrafts } from '#growth/service/badges/exam-honours.ts';
import { growthEndpoints } from '#growth/service/endpoints.ts';
import { growthSection } from '#growth/service/ledger/roster-section.ts';
import { purgeExpiredClasses } from '#roster/service/class-recycle-bin.ts';
import { rosterEndpoints } from '#roster/service/endpoints.ts';
import { leaveClasses } from '#roster/service/leave-classes.ts';
import { type Forgetting, forgetWithin } from '#roster/service/remove-students.ts';
import { forgetImports } from '#roster/service/student-import/import-tasks.ts';
import { forgetInvitationTokens } from '#school/service/collaboration/class-invitations.ts';
import { syncDirectories } from '#school/service/directory-sync/runs.ts';
import { endDuties } from '#school/service/end-duties.ts';
import { schoolEndpoints } from '#school/service/endpoints.ts';
import { vacuumAll, vacuumSmall } from '#service/database/vacuum.ts';
import type { Api } from '#service/endpoint.ts';
import type { Job } from '#service/jobs.ts';
import { purgeCourseware } from '#shell/service/courseware.ts';
import { shellEndpoints } from '#shell/service/endpoints.ts';
import { syncHolidayFeeds } from '#shell/service/holiday-feeds.ts';
import { forgetNotices } from '#shell/service/notifications.ts';
import { sendTeachingMemos } from '#shell/service/teaching-memos.ts';
import { studentProfileEndpoints } from '#student_profile/service/endpoints.ts';
import { timetableEndpoints } from '#timetable/service/endpoints.ts';
import { localGuardianPage } from './local-guardian.ts';

/** Ends what areas keep of students who are deleted for good; rows that reference a student go by themselves. */
export const forgettings: Forgetting[] = [
  forgetNotices,
  forgetInReminders,
  forgetWithin([
    { table: 'documents', column: 'body', isVersioned: true },
    { table: 'preferences', column: 'value', isVersioned: true },
    { table: 'duty_rosters', column: 'assignments', isVersioned: true },
    { table: 'duty_snapshots', column: 'assignments' },
    { table: 'exam_honours', column: 'cohort' },
    { table: 'exam_honours', column: 'honours' },
    { table: 'followup_events', column: 'payload' },
    { table: 'service_task_events', column: 'metadata' },
  ]),
];

/** Every area with a service side; each declares its endpoints. */
export const areas: ((api: Api) => void)[] = [
  coreEndpoints,
  accountDeletion([leaveCircles, leaveSchools, endDuties, leaveClasses, leaveDirectory]),
  rosterEndpoints({ sections: [attendanceSection, followupSection, homeworkSection, growthSection], forgettings }),
  shellEndpoints(maySeePicture),
  attendanceEndpoints,
  timetableEndpoints,
  gradesEndpoints,
  growthEndpoints,
  classOrgEndpoints,
  studentProfileEndpoints,
  displayEndpoints,
  schoolEndpoints,
  communityEndpoints,
  consoleEndpoints,
  localGuardianPage,
];

/**
 * What belongs to one person alone and to no account: each table with the column that names her. It goes 60 days after
 * she has deleted her account.
 */
const ownRows = {
  preferences: 'user_id',
  sessions: 'user_id',
  acquisition_touches: 'user_id',
  personal_tasks: 'user_id',
  personal_task_lists: 'user_id',
  notifications: 'user_id',
  courseware_messages: 'user_id',
  courseware_spaces: 'user_id',
  model_requests: 'user_id',
  timetable_classes: 'owner_user_id',
  reward_schemes: 'user_id',
  public_resource_marks: 'user_id',
  teacher_tag_marks: 'user_id',
  teacher_notes: 'user_id',
  usage_segments: 'user_id',
  user_locations: 'user_id',
};

/** Everything that the service does by itself. */
export const jobs: Job[] = [
  { kind: 'VACUUM_SMALL', everyMinutes: 10, run: vacuumSmall },
  { kind: 'VACUUM', daily: true, run: vacuumAll },
  { kind: 'PURGE_RECYCLED_CLASSES', everyMinutes: 60, run: purgeExpiredClasses(forgettings) },
  { kind: 'FORGET_IMPORTS', everyMinutes: 60, run: forgetImports },
  { kind: 'FORGET_SCORE_SHEETS', everyMinutes: 60, run: forgetScoreSheets },
  { kind: 'FORGET_HONOUR_DRAFTS', daily: true, run: forgetHonourDrafts },
  { kind: 'FORGET_SIGN_INS', daily: true, run: forgetSignIns },
  { kind: 'CLEAR_DELETED_ACCOUNTS', daily: true, run: clearDeletedAccounts(ownRows) },
  { kind: 'FORGET_TELEMETRY', daily: true, run: forgetTelemetry },
  { kind: 'PURGE_CIRCLE_RESOURCES', everyMinutes: 60, run: purgeClosedResources },
  { kind: 'FORGET_RESOURCE_VISITS', daily: true, run: forgetVisits },
  { kind: 'PURGE_COURSEWARE', everyMinutes: 60, run: purgeCourseware },
  { kind: 'TEACHING_MEMOS', everyMinutes: 1, run: (db) => sendTeachingMemos(db) },
  { kind: 'FOLLOWUP_REMINDERS', everyMinutes: 60, run: (db) => remindOfFollowups(db) },
  rollAnnouncements,
  { kind: 'FORMER_DISPLAY_LEADERS', everyMinutes: 5, run: tellOfFormerLeaders },
  { kind: 'FORGET_DISPLAY_TRACES', everyMinutes: 1, run: forgetDisplayTraces },
  { kind: 'FORGET_INVITATIONS', everyMinutes: 60, run: forgetInvitationTokens },
  { kind: 'SYNC_DIRECTORIES', everyMinutes: 5, run: syncDirectories },
  { kind: 'RENEW_ACTIVE_FACTS', everyMinutes: 1, run: renewActiveFacts },
  { kind: 'RENEW_ALL_FACTS', daily: true, run: renewAllFacts },
  { kind: 'STORE_USAGE', everyMinutes: 10, run: storeUsage },
  { kind: 'LOCATE_TEACHERS', everyMinutes: 10, run: locateTeachers },
  { kind: 'WATCH_ERRORS', everyMinutes: 1, run: (db) => watchErrors(db) },
  { kind: 'SYNC_HOLIDAY_FEEDS', daily: true, run: syncHolidayFeeds },
];
