/*
 * Ties the component keys of the route table to the modules that draw them, and the `shell` values
 * of the consoles to their frames. `Workbench.tsx` hands `pages` to `namePages` while it loads,
 * and makes one parent route of each entry in `consoleLayouts`, with the routes of that `shell` as
 * children. The entries are functions, so importing these tables fetches no page. The keys of
 * `pages` are plain strings to the compiler: a misspelt one is found by the test that compares
 * them with the route table.
 */
import type { PageModule } from '#shell/page-modules.tsx';

/**
 * The module of each page, by the component key of the route table. To open a page, add its line.
 * A key without a line shows the read-only preview of its route.
 */
export const pages: Record<string, () => Promise<PageModule>> = {
  'access-control': () => import('#school/screens/AccessControl/AccessControl.tsx'),
  // The alias at the start of a path names the area that holds the module, which the key need not
  // show: `parent-contact` and `student-followups` come from the same area as this page.
  attendance: () => import('#attendance/screens/Attendance/Attendance.tsx'),
  // The key has to equal the `component` of the route, not the name of the screen: `behavior`
  // opens `BehaviorLedger`, while `behavior-ledger-reference` is a page of its own.
  behavior: () => import('#growth/screens/BehaviorLedger/BehaviorLedger.tsx'),
  'behavior-ledger-reference': () => import('#growth/screens/LedgerReference/LedgerReference.tsx'),
  'behavior-stats': () => import('#growth/screens/BehaviorStats/BehaviorStats.tsx'),
  'class-everyone': () => import('#class_org/screens/ClassEveryone/ClassEveryone.tsx'),
  'class-cadre-management': () => import('#class_org/screens/ClassCadreManagement/ClassCadreManagement.tsx'),
  'class-observation-log': () => import('#attendance/screens/ObservationLog/ObservationLog.tsx'),
  'class-overview': () => import('#roster/screens/ClassRoster/ClassRoster.tsx'),
  'class-recycle-bin': () => import('#roster/screens/ClassRecycleBin/ClassRecycleBin.tsx'),
  'classroom-random-picker': () => import('#display/screens/ClassroomRandomPicker/ClassroomRandomPicker.tsx'),
  'classroom-timer': () => import('#display/screens/ClassroomTimer/ClassroomTimer.tsx'),
  'countdown-hub': () => import('#display/screens/CountdownHub/CountdownHub.tsx'),
  'courseware-transfer': () => import('#shell/personal/courseware/CoursewareTransfer.tsx'),
  'data-hub': () => import('#shell/stand-ins/DataHub.tsx'),
  'display-authorization': () => import('#display/screens/DisplayAuthorization/DisplayAuthorization.tsx'),
  'display-console': () => import('#display/screens/DisplayConsole/DisplayConsole.tsx'),
  docs: () => import('#community/screens/Docs/Docs.tsx'),
  'dormitory-management': () => import('#class_org/screens/DormitoryManagement/DormitoryManagement.tsx'),
  'duty-roster': () => import('#class_org/screens/DutyRoster/DutyRoster.tsx'),
  'feature-placeholder': () => import('#shell/stand-ins/FeaturePlaceholderPage.tsx'),
  'grade-access-confirm': () => import('#grades/screens/GradeAccessConfirm/GradeAccessConfirm.tsx'),
  // Calling the function starts the load. Calling it again after it succeeded gives the same
  // module, since `import()` evaluates a module once, so a page that was preloaded is not fetched
  // anew when it is drawn.
  grades: () => import('#grades/screens/Grades/Grades.tsx'),
  'legacy-school-route': () => import('#shell/stand-ins/LegacySchoolRouteRedirect.tsx'),
  notifications: () => import('#shell/notifications/Notifications.tsx'),
  // `Workbench.tsx` also compares this key by its text: while the route is `onboarding`, the kept
  // return path is left alone. Under another name here and in the route table, a newcomer who has
  // such a path would be sent off to it before she has begun.
  onboarding: () => import('#settings/screens/Onboarding/Onboarding.tsx'),
  // Not to be confused with `school-organization` below, which loads another module of the same
  // area.
  organization: () => import('#school/screens/Organization/Organization.tsx'),
  'parent-contact': () => import('#attendance/screens/ParentContact/ParentContact.tsx'),
  'resource-hub': () => import('#community/screens/ResourcesHub/ResourcesHub.tsx'),
  // A screen that is moved or renamed changes the path on the right alone. The key stays as long
  // as the route table uses it.
  rewards: () => import('#growth/screens/GrowthIncentives/GrowthIncentives.tsx'),
  'school-admin-placeholder': () => import('#school/screens/SchoolAdminPlaceholder/SchoolAdminPlaceholder.tsx'),
  'school-circle': () => import('#community/screens/SchoolCircleDetail/SchoolCircleDetail.tsx'),
  'school-create': () => import('#community/screens/SchoolCreate/SchoolCreate.tsx'),
  'school-directory-sync': () => import('#school/screens/SchoolDirectorySync/SchoolDirectorySyncPage.tsx'),
  'school-friends': () => import('#community/screens/SchoolFriends/SchoolFriends.tsx'),
  'school-organization': () => import('#school/screens/SchoolOrganization/SchoolOrganizationPage.tsx'),
  'school-sso': () => import('#school/screens/SchoolSso/SchoolSsoPage.tsx'),
  'school-sso-login': () => import('#school/screens/SchoolSsoLogin/SchoolSsoLoginPage.tsx'),
  'school-start': () => import('#community/screens/SchoolStart/SchoolStart.tsx'),
  'seating-hub': () => import('#seating/screens/SeatingHub/SeatingHub.tsx'),
  // `Workbench.tsx` looks for this key by its text, too: with a `backgroundLocation` in the
  // navigation state, it draws the settings over the page behind them. Renamed without that
  // comparison, they would no longer open there.
  settings: () => import('#settings/screens/Settings/Settings.tsx'),
  'student-detail': () => import('#student_profile/screens/StudentDetail/StudentDetail.tsx'),
  'student-followups': () => import('#attendance/screens/Followups/Followups.tsx'),
  'personal-timetable-settings': () =>
    import('#timetable/screens/PersonalTimetableSettings/PersonalTimetableSettings.tsx'),
  'platform-admin-entry': () => import('#console/screens/PlatformAdminEntry/PlatformAdminEntry.tsx'),
  'platform-content': () => import('#console/screens/PlatformContentPage/PlatformContentPage.tsx'),
  'platform-coupons': () => import('#console/screens/PlatformCouponsPage/PlatformCouponsPage.tsx'),
  'platform-errors': () => import('#console/analytics/screens/PlatformErrorsPage/PlatformErrorsPage.tsx'),
  'platform-feature-usage': () =>
    import('#console/analytics/screens/PlatformFeatureUsagePage/PlatformFeatureUsagePage.tsx'),
  'platform-growth': () => import('#console/screens/PlatformDataManagementPage/PlatformDataManagementPage.tsx'),
  'platform-home': () => import('#console/screens/PlatformHomePage/PlatformHomePage.tsx'),
  'platform-revenue': () => import('#console/analytics/screens/PlatformRevenuePage/PlatformRevenuePage.tsx'),
  'platform-users': () => import('#console/screens/PlatformUsersPage/PlatformUsersPage.tsx'),
  'platform-management': () => import('#console/screens/PlatformManagementPage/PlatformManagementPage.tsx'),
  'profile-access-confirm': () => import('#student_profile/screens/ProfileAccessConfirm/ProfileAccessConfirm.tsx'),
  'projects-hub': () => import('#school/screens/ProjectsHub/ProjectsHub.tsx'),
  'poster-editor': () => import('#community/screens/PosterEditor/PosterEditor.tsx'),
  'report-center': () => import('#growth/screens/ReportCenter/ReportCenter.tsx'),
  'run-exercise-management': () => import('#class_org/screens/RunExerciseManagement/RunExerciseManagement.tsx'),
  'school-calendar-settings': () => import('#timetable/screens/SchoolCalendarSettings/SchoolCalendarSettings.tsx'),
  'tasks-assignments-hub': () => import('#grades/screens/TasksAssignmentsHub/TasksAssignmentsHub.tsx'),
  'teacher-invitations': () => import('#school/screens/TeacherInvitations/TeacherInvitations.tsx'),
  // Lies in the school area like several pages of administration, but that doesn't choose its
  // frame: `shell` and `status` of the route do.
  teaching: () => import('#school/screens/Teaching/Teaching.tsx'),
  'term-comments': () => import('#student_profile/screens/TermComments/TermComments.tsx'),
  'timetable-settings': () => import('#timetable/screens/TimetableSettings/TimetableSettings.tsx'),
  'todo-calendar': () => import('#shell/personal/tasks/TodoCalendarPage.tsx'),
};

/** The frames of the consoles, by the `shell` of the route table. Without one its pages stand in the teacher's frame. */
export const consoleLayouts: {
  'school-admin'?: () => Promise<PageModule>;
  'platform-admin'?: () => Promise<PageModule>;
} = {
  'school-admin': () => import('#school/screens/SchoolAdminLayout/SchoolAdminLayout.tsx'),
  'platform-admin': () => import('#console/screens/PlatformAdminLayout/PlatformAdminLayout.tsx'),
};
