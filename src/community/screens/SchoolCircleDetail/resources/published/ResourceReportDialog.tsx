/*
 * Collects a reason and an optional description for the resource being reported and sends them
 * through writes.work. The parent opens and closes the dialog by setting or clearing the resource,
 * while the component itself stays mounted, so its state outlives each report. That is why the
 * description has to be cleared by hand on closing.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { reportCircleResource } from '../../../../client/circle-resources.ts';
import {
  type CircleResource,
  type CircleResourceReportReason,
  resourceLimits,
} from '../../../../contract/circle-resources.ts';
import { reportReasonLabels } from '../../../../model/resource-texts.ts';
import type { Writes } from '../use-writes.ts';

/** Open while there is a resource to report. The reason chosen last stays for the next one. */
export function ResourceReportDialog({
  circleId,
  resource,
  writes,
  onClose,
}: {
  circleId: string;
  resource: CircleResource | undefined;
  writes: Writes;
  onClose: () => void;
}) {
  // Gives the select a valid choice from the start, so a report can be sent without touching it.
  const [reason, setReason] = useState<CircleResourceReportReason>('PRIVACY');
  const [description, setDescription] = useState('');

  // Used both for cancelling and after a successful report, so text written about one resource
  // does not turn up under the next.
  function close() {
    setDescription('');
    onClose();
  }

  async function report() {
    // Narrows the type for the closure below; without a resource there is no id to report.
    if (!resource) return;
    // The description is optional and may go out as an empty string, also when only spaces were
    // typed.
    const isDone = await writes.work(
      () => reportCircleResource(circleId, resource.id, { reason, description: description.trim() }),
      { done: '举报已提交给圈子管理员', failed: '举报提交失败' },
    );
    // On failure the dialog stays open and keeps the text for another try.
    if (!isDone) return;
    close();
    // Not awaited: the dialog is closed already while the lists are read again.
    void writes.reload();
  }

  return (
    <Dialog
      open={resource !== undefined}
      title="举报资源"
      description="请说明具体问题，管理员会据此核查。"
      onClose={close}
      onSubmit={report}
      cancellable
      footer={
        <Button type="submit" disabled={writes.isBusy}>
          提交举报
        </Button>
      }
    >
      <div className="grid gap-3">
        <Field label="问题类型">
          <Select value={reason} onChange={(event) => setReason(event.target.value as CircleResourceReportReason)}>
            {Object.entries(reportReasonLabels).map(([code, { form }]) => (
              <option key={code} value={code}>
                {form}
              </option>
            ))}
          </Select>
        </Field>
        <Textarea
          aria-label="补充说明（选填）"
          placeholder="补充说明（选填）"
          maxLength={resourceLimits.description}
          value={description}
          onChange={(event) => setDescription(event.target.value)}
        />
      </div>
    </Dialog>
  );
}
