import preparingAClass from '#roster/parts/preparing-a-class.svg';
import type { OnboardingStep } from '../../model/onboarding.ts';
import choosingSubjects from './choosing-subjects.svg';
import readyToTeach from './ready-to-teach.svg';
import uploadingARoster from './uploading-a-roster.svg';

interface Illustration {
  picture: string;
  alt: string;
  kicker: string;
  body: string;
}

export const illustrations: Record<OnboardingStep | 'done', Illustration> = {
  classroom: {
    picture: preparingAClass,
    alt: '教师与学生一起准备班级的手绘插画',
    kicker: '创建班级',
    body: '一个清晰的班级档案，是后续名册、考勤和教学工作的起点。',
  },
  roster: {
    picture: uploadingARoster,
    alt: '教师上传学生名册的手绘插画',
    kicker: '准备名册',
    body: '先在浏览器中预览和校验名单，确认没有冲突后再提交真实名册。',
  },
  teaching: {
    picture: choosingSubjects,
    alt: '教师选择任教学科与教学安排的手绘插画',
    kicker: '对齐任教',
    body: '选择当前负责的学科与学期，之后仍可在工作台中继续调整。',
  },
  done: {
    picture: readyToTeach,
    alt: '教师完成教学工作区设置并庆祝的手绘插画',
    kicker: '准备完成',
    body: '确认摘要后进入工作台，任何跳过的步骤都可以稍后补充。',
  },
};
