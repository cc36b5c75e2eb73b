/** Whether one of the fields has what was typed somewhere in it. */
export const holds = (text: string, ...fields: (string | null | undefined)[]) =>
  fields.some((field) => field?.toLowerCase().includes(text.trim().toLowerCase()));
