import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import type { LessonSign, LessonsQuestion } from '../contract.ts';

/** Asked when other lesson times leave open to which periods the lessons belong. */
export function LessonsQuestionDialog({
  question: { about, answers },
  isOpen,
  answer,
}: {
  question: LessonsQuestion;
  isOpen: boolean;
  answer: (sign?: LessonSign) => void;
}) {
  return (
    <Dialog
      open={isOpen}
      onClose={() => answer()}
      title="已有的课怎么排？"
      description={`节次调整后，${about}改到：`}
      footer={
        <>
          <Button variant="secondary" onClick={() => answer()} className="max-md:w-full">
            取消
          </Button>
          {answers.map(({ sign, place }) => (
            <Button key={sign} onClick={() => answer(sign)} className="max-md:w-full">
              {place}
            </Button>
          ))}
        </>
      }
    />
  );
}
