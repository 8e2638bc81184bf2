const settings: Partial<Record<string, string>> = import.meta.env ?? {};

/** Whether grades are read only after the teacher has confirmed on a second device. Set when page and service are built. */
export const GRADE_ACCESS_QR_ENABLED = settings.VITE_GRADE_ACCESS_QR_ENABLED === 'true';
