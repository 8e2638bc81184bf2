/*
 * Founds a circle in two steps, a name and then a region, for signed-in users. CircleCreation owns
 * the name, the region choice and the step, so they survive when one step's component replaces the
 * other. If the server refuses a duplicate, the refusal is turned into a message and perhaps a
 * circle to join, shown in a dialog. Creating and joining both run through the same save, whose
 * busy flag disables the controls of both steps and the dialog.
 */
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { KelvoApiError } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { applyToCircle, createCircle, searchCircles } from '../../client/circle-api.ts';
import { LONGEST_CIRCLE_NAME, SHORTEST_CIRCLE_NAME } from '../../contract/circles.ts';
import { joinTarget } from '../../model/join-target.ts';
import { SignedInOnly } from '../../parts/SignedInOnly.tsx';
import { useRegionChoice } from '../../parts/use-region-choice.ts';
import { DuplicateDialog } from './DuplicateDialog.tsx';
import { NameStep } from './NameStep.tsx';
import { RegionStep } from './RegionStep.tsx';

export default function SchoolCreate() {
  return (
    <SignedInOnly path="/community/create" reason="创建团队需要登录课岚网账号">
      <CircleCreation />
    </SignedInOnly>
  );
}

/** Why a circle could not be founded, and which one she could join instead. */
interface Duplicate {
  /**
   * Shown as the text of the dialog.
   */
  message: string;
  /**
   * Id of the circle to join; null takes the join button away.
   */
  target: string | null;
}

const circlePath = (id: string) => `/community/circle/${id}`;

function CircleCreation() {
  const navigate = useNavigate();
  const [step, setStep] = useState(1);
  const [name, setName] = useState('');
  const [duplicate, setDuplicate] = useState<Duplicate>();
  // Kept apart from duplicate, so that closing the dialog leaves its message and target in place.
  const [isDialogOpen, setDialogOpen] = useState(false);
  const { isSaving: isBusy, save } = useSaving({ say: toastError });
  const region = useRegionChoice();
  const { loadProvinces, names } = region;
  // Provinces are not requested until the second step is reached.
  useEffect(() => {
    if (step === 2) void loadProvinces();
  }, [step, loadProvinces]);

  function create() {
    const trimmed = name.trim();
    // Checked on the trimmed name before any request, and both limits are themselves allowed.
    if (trimmed.length < SHORTEST_CIRCLE_NAME || trimmed.length > LONGEST_CIRCLE_NAME) {
      toastError(`团队名称须为 ${SHORTEST_CIRCLE_NAME}-${LONGEST_CIRCLE_NAME} 个字符`);
      return;
    }
    void save(async () => {
      try {
        const circle = await createCircle({ name: trimmed, ...names });
        toastSuccess('团队创建成功');
        // Replaces the history entry, so the back button does not return to the finished form.
        navigate(circlePath(circle.id), { replace: true });
      } catch (error) {
        // Only a duplicate gets the dialog; other errors go on to save with its fallback text.
        if (!(error instanceof KelvoApiError && error.code === 'DUPLICATE')) throw error;
        // Awaited inside save, so the form stays busy until the dialog has its content.
        setDuplicate(await explain(error.message, trimmed));
        setDialogOpen(true);
      }
    }, '创建失败，请稍后重试');
  }

  // The same error code covers two cases, told apart by the wording of the message. The limit of
  // one circle per person leaves nothing to join; otherwise the name is searched for, and
  // joinTarget picks from the results by name and region.
  async function explain(message: string, keyword: string): Promise<Duplicate> {
    if (/每人限创建一个|已创建过/.test(message)) {
      return { message: '你已创建过一个团队，每位老师最多创建一个团队。', target: null };
    }
    // If this search fails, the list is empty and the dialog can still give the reason.
    const { results } = await searchCircles({ keyword }).catch(() => ({ results: [] }));
    return {
      message: message || '该学校已有团队，是否加入？',
      target: joinTarget(results, { name: keyword, ...names }),
    };
  }

  const join = (target: string) =>
    save(async () => {
      // Closed before the request, so a failure leaves the user at the form with the dialog gone.
      setDialogOpen(false);
      await applyToCircle(target);
      toastSuccess('已发送加入申请');
      navigate(circlePath(target), { replace: true });
    }, '申请失败');

  // Passing onJoin only when there is a target is what switches the dialog between joining and
  // merely closing.
  return (
    <>
      {step === 1 ? (
        <NameStep
          name={name}
          onName={setName}
          disabled={isBusy}
          onOpen={(id) => navigate(circlePath(id))}
          onNext={() => setStep(2)}
        />
      ) : (
        <RegionStep name={name.trim()} region={region} isBusy={isBusy} onBack={() => setStep(1)} onCreate={create} />
      )}
      <DuplicateDialog
        open={isDialogOpen}
        message={duplicate?.message ?? ''}
        disabled={isBusy}
        onClose={() => setDialogOpen(false)}
        onJoin={duplicate?.target ? () => void join(duplicate.target ?? '') : undefined}
      />
    </>
  );
}
