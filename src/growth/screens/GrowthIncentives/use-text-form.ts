import { type ChangeEvent, useState } from 'react';

/** A form whose fields hold what was typed. It outlives its dialog, until `reset`. */
export function useTextForm<Form extends Record<string, string>>(blank: Form) {
  const [form, setForm] = useState(blank);
  return {
    form,
    reset: () => setForm(blank),
    /** For the control of a field. */
    field: (name: keyof Form) => ({
      value: form[name],
      onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement>) =>
        setForm({ ...form, [name]: event.target.value }),
    }),
  };
}
