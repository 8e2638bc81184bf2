/** 课堂布局: size, podium and display of the classroom. */
export function ClassroomLayoutPanel() {
  return null;
}
