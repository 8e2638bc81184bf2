/*
 * Asks for the region, school, name and identifier of a new organization and creates it. One draft
 * holds all the fields, and the functions of the model work out the next draft from what was
 * typed, so that rules between the fields stay out of the markup. Submitting turns the draft into
 * either a request or a message. After success the dialog closes and the new id is handed to the
 * caller.
 */
import { School } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useComposedText } from '#core/kit/use-composed-text.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { createOrganization } from '#school/client/organization-api.ts';
import { LONGEST_NAME, LONGEST_SLUG } from '#school/contract.ts';
import {
  checkOrganization,
  emptyOrganization,
  isOrganizationNamed,
  nameTyped,
  slugTyped,
} from '../../../model/new-organization.ts';
import { RegionFields } from './RegionFields.tsx';
import { SchoolField } from './SchoolField.tsx';

/**
 * The owner holds the open state. From here `onOpenChange` is called with false alone, after a
 * creation and on dismissal.
 */
export type CreateOrganizationDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onCreated: (organizationId: string) => void;
  /** Called when she closes it without having created anything. */
  onDismiss?: () => void;
};

/** Founds a school with an account of its own. */
export function CreateOrganizationDialog(props: CreateOrganizationDialogProps) {
  // The form is mounted only while open, so every opening starts with an empty draft and no old
  // message.
  return props.open ? <OrganizationForm {...props} /> : null;
}

function OrganizationForm({ onOpenChange, onCreated, onDismiss }: CreateOrganizationDialogProps) {
  const [draft, setDraft] = useState(emptyOrganization);
  const { isSaving, message, setMessage, save } = useSaving();
  // The identifier goes through the composed-text hook and reaches the draft by way of
  // `slugTyped`, unlike the name, which is written straight from the field.
  const slug = useComposedText(draft.slug, (text) => setDraft(slugTyped(draft, text)));
  const slugInput = useRef<HTMLInputElement>(null);
  // A constant of its own lets the check for null carry over to the type: `SchoolField` demands a
  // province and isn't drawn without one.
  const { province } = draft;

  function submit() {
    // A string is the reason for refusing; anything else is the organization ready to be sent.
    const organization = checkOrganization(draft);
    if (typeof organization === 'string') {
      // No identifier can be made of a Chinese name: the text is selected, so that typing replaces it.
      if (isOrganizationNamed(draft)) slugInput.current?.select();
      // The refusal uses the same message as a failed request, so both appear in the one alert
      // under the fields.
      return setMessage(organization);
    }
    // If the creation fails, the two calls after it don't run: the dialog stays open with the
    // draft intact. On success it closes first and then reports the id, without calling
    // `onDismiss`.
    void save(async () => {
      const created = await createOrganization(organization);
      onOpenChange(false);
      onCreated(created.organization.id);
    }, '创建组织失败，请稍后重试');
  }

  // Tells the caller that she left without creating, which `onOpenChange` alone doesn't reveal.
  function dismiss() {
    onOpenChange(false);
    onDismiss?.();
  }

  // The region fields hand back just their three places, so these are spread over the draft; the
  // school field hands back a whole draft, which replaces it.
  return (
    <Dialog
      open
      busy={isSaving}
      onClose={dismiss}
      onSubmit={submit}
      title={
        <span className="flex items-center gap-2">
          <School aria-hidden="true" className="size-5 text-primary" />
          创建学校组织
        </span>
      }
      description="创建独立的组织账号，随后进入学校管理。个人班级不会自动转入。"
      cancellable
      footer={
        <Button type="submit" loading={isSaving} loadingText="创建中…" disabled={!isOrganizationNamed(draft)}>
          创建组织
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <RegionFields value={draft} disabled={isSaving} onChange={(region) => setDraft({ ...draft, ...region })} />
        {province ? <SchoolField draft={{ ...draft, province }} disabled={isSaving} onChange={setDraft} /> : null}
        <Field label="组织名称" required>
          <TextInput
            value={draft.name}
            maxLength={LONGEST_NAME}
            disabled={isSaving}
            placeholder="例如：青禾实验学校"
            onChange={({ target }) => setDraft(nameTyped(draft, target.value))}
          />
        </Field>
        <Field label="组织标识" required hint="唯一标识，创建后不可修改。根据组织名称自动生成，可手动编辑。">
          <TextInput
            {...slug}
            ref={slugInput}
            maxLength={LONGEST_SLUG}
            disabled={isSaving}
            placeholder="例如：qinghe-school-1"
            autoCapitalize="none"
            spellCheck={false}
            className="font-mono"
          />
        </Field>
        {message ? (
          <p role="alert" className="rounded-control bg-bad-soft px-3 py-2 text-bad text-small">
            {message}
          </p>
        ) : null}
      </div>
    </Dialog>
  );
}
