import { report } from '../engine/report';

/**
 * Returns an address that a page may open safely: a web address or a path beside this page. Returns null for scripts,
 * files and data.
 */
export function frameAddress(address: unknown): string | null {
  const text = String(address ?? '').trim();
  if (!text) return null;
  try {
    const url = new URL(text, globalThis.location?.href ?? 'http://localhost/');
    if (url.protocol === 'http:' || url.protocol === 'https:') return url.href;
  } catch {
    // `new URL` throws if the text is not a valid address. The call of `report` below handles this case too.
  }
  report('an address that is not of the web was not opened');
  return null;
}

/** Like `frameAddress`, but also allows `market:` addresses, which open an app store. */
export function appAddress(address: unknown): string | null {
  const text = String(address ?? '').trim();
  return /^market:\/\//i.test(text) ? text : frameAddress(text);
}

/** Like `frameAddress`, but also allows `data:image/` addresses, which QR codes use. */
export function pictureAddress(address: unknown): string | null {
  const text = String(address ?? '').trim();
  return text.startsWith('data:image/') ? text : frameAddress(text);
}

/** Opens the address in a new browser window that cannot access the game's window. */
export function openAddress(address: unknown): boolean {
  const url = frameAddress(address);
  if (!url) return false;
  globalThis.open?.(url, '_blank', 'noopener');
  return true;
}
