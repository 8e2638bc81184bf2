/**
 * Builds the MIME types of three Office formats from their common prefix.
 */
export const OFFICE = 'application/vnd.openxmlformats-officedocument';

export const DOCX = `${OFFICE}.wordprocessingml.document`;
export const XLSX = `${OFFICE}.spreadsheetml.sheet`;
export const PPTX = `${OFFICE}.presentationml.presentation`;
