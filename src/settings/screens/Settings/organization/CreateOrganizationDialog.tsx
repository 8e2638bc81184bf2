export type CreateOrganizationDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onCreated: (organizationId: string) => void;
  /** Called when she closes it without having created anything. */
  onDismiss?: () => void;
};

export function CreateOrganizationDialog(_: CreateOrganizationDialogProps) {
  return null;
}
