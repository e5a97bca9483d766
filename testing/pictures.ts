/** Chooses a small real picture in a file field, as a person would. */
export const choosePicture = async (field: HTMLInputElement, name: string): Promise<void> => {
  const canvas = new OffscreenCanvas(2, 2);
  canvas.getContext('2d');
  const chosen = new DataTransfer();
  chosen.items.add(new File([await canvas.convertToBlob()], name, { type: 'image/png' }));
  field.files = chosen.files;
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
};
