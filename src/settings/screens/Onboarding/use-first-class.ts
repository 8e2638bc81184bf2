import { useEffect, useState } from 'react';
import { type NavigateOptions, useNavigate, useSearchParams } from 'react-router';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { useFormValidation } from '#core/kit/use-form-validation.ts';
import { mayLeavePage } from '#core/page/unsaved-work.ts';
import { createIdempotencyKeeper } from '#core/request/idempotency-key.ts';
import { setSelectedClassId } from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { takeReturnPath } from '#core/session/return-path.ts';
import { trackOutcome } from '#core/telemetry/track-outcome.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { createClass } from '#roster/client/classes.ts';
import { newClassCode } from '#roster/model/new-class.ts';
import {
  newOnboardingDraft,
  type OnboardingDraft,
  type OnboardingStep,
  onboardingSteps,
  validateOnboardingField,
} from '../../model/onboarding.ts';
import { celebrate } from './celebrate.ts';
import { useSubjectSave } from './use-subject-save.ts';

const LAST = onboardingSteps.length - 1;

/** The wizard's way. It makes one class, however often its buttons are pressed or its answers get lost. */
export function useFirstClass(started?: ClassRecord) {
  const [, setQuery] = useSearchParams();
  const navigate = useNavigate();
  const [draft, setDraft] = useState<OnboardingDraft>(() => ({
    ...newOnboardingDraft(),
    ...(started && { className: started.name }),
  }));
  const [created, setCreated] = useState<Pick<ClassRecord, 'id' | 'name'> | undefined>(started);
  const [index, setIndex] = useState(started ? 1 : 0);
  const [skipped, setSkipped] = useState<OnboardingStep[]>([]);
  const [isCompleted, setCompleted] = useState(false);
  const { isSaving: isBusy, message, setMessage, save } = useSaving();
  const [keys] = useState(() => createIdempotencyKeeper());
  const { errors, onBlur, onChange, validateFields, reset } = useFormValidation(validateOnboardingField);
  const saveSubject = useSubjectSave(setMessage);
  const step = (onboardingSteps[index] ?? onboardingSteps[0]).id;

  useEffect(() => {
    if (started) setSelectedClassId(started.id);
  }, [started]);

  async function ensureClass(): Promise<void> {
    if (created) return;
    const name = draft.className.trim();
    if (isDemoBuild) return setCreated({ id: 'local-simulated-class', name });
    const code = newClassCode(draft.enrollmentYear, name);
    const id = await trackOutcome('class_created', () => createClass(name, code, undefined, keys.keyFor(code)));
    toastSuccess('创建成功');
    setCreated({ id, name });
    setSelectedClassId(id);
    // Who loads the page again goes on with this class and doesn't make another.
    setQuery({ classId: id, step: 'roster' }, { replace: true });
  }

  const withClass = (then: () => void) =>
    save(async () => {
      await ensureClass();
      then();
    }, '班级创建失败，请稍后重试');

  function complete() {
    setCompleted(true);
    void celebrate();
  }

  const hasErrors = (fields: Partial<OnboardingDraft>) => Object.keys(validateFields(fields)).length > 0;

  function goTo(next: number) {
    reset();
    setIndex(next);
  }

  /** A class list that has been read or checked, but not imported, would be gone. */
  const mayLeaveStep = () => step !== 'roster' || mayLeavePage();

  function goOn() {
    if (isBusy || !mayLeaveStep()) return;
    const { className, enrollmentYear, subject } = draft;
    setSkipped(skipped.filter((id) => id !== step));
    if (step === 'classroom') {
      if (hasErrors({ className, enrollmentYear })) return;
      // In a demo build nothing is made before the end.
      if (isDemoBuild) goTo(1);
      else void withClass(() => goTo(1));
    } else if (index < LAST) goTo(index + 1);
    else if (!hasErrors({ subject })) finish();
  }

  function finish() {
    const { className, enrollmentYear } = draft;
    if (hasErrors({ className, enrollmentYear })) setIndex(0);
    else void withClass(complete);
  }

  function skip() {
    if (isBusy || !mayLeaveStep()) return;
    setSkipped([...new Set([...skipped, step])]);
    reset();
    if (index < LAST) setIndex(index + 1);
    else void withClass(complete);
  }

  /** Goes on to a page, or to where a link wanted to lead her before she had a class. */
  function leaveFor(page: string, options?: NavigateOptions) {
    const linked = takeReturnPath();
    if (linked) window.location.replace(linked);
    else navigate(page, options);
  }

  return {
    draft,
    step,
    index,
    skipped,
    created,
    isCompleted,
    isBusy,
    message,
    errors,
    goOn,
    skip,
    leaveFor,
    goBack: () => mayLeaveStep() && goTo(index - 1),
    leaveName: () => onBlur('className', draft.className),
    change(part: Partial<OnboardingDraft>) {
      setDraft({ ...draft, ...part });
      for (const field of Object.keys(part)) onChange(field);
      if (part.enrollmentYear !== undefined) onBlur('enrollmentYear', part.enrollmentYear);
      if (part.subject) saveSubject(part.subject);
    },
  };
}

export type FirstClassWizard = ReturnType<typeof useFirstClass>;
