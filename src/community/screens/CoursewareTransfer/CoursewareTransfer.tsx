export { default } from '#shell/personal/courseware/CoursewareTransfer.tsx';
