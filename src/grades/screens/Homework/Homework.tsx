import { TasksBoard } from './board/TasksBoard.tsx';
import { HOMEWORK_BOARD_FRAMING } from './framing.ts';

export const Homework = () => <TasksBoard framing={HOMEWORK_BOARD_FRAMING} />;
