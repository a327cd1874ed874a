import { report } from '../engine/report';

/**
 * Copies `text` to the clipboard. Uses a hidden text field if the browser offers no clipboard, as on pages without
 * HTTPS.
 */
export function copyText(text: string): void {
  const clipboard = globalThis.navigator?.clipboard;
  if (clipboard) clipboard.writeText(text).catch(() => copyByField(text));
  else if (globalThis.document) copyByField(text);
}

function copyByField(text: string): void {
  const field = document.createElement('textarea');
  field.value = text;
  Object.assign(field.style, { position: 'fixed', opacity: '0' });
  document.body.append(field);
  field.select();
  if (!document.execCommand('copy')) report('the text was not copied');
  field.remove();
}
