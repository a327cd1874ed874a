import { report } from '../engine/report';

/**
 * An address that came from outside, when it is one that a page may open: of the web, or beside this page.
 * Anything else (a script, a file, data) gives nothing.
 */
export function frameAddress(address: unknown): string | null {
  const text = String(address ?? '').trim();
  if (!text) return null;
  try {
    const url = new URL(text, globalThis.location?.href ?? 'http://localhost/');
    if (url.protocol === 'http:' || url.protocol === 'https:') return url.href;
  } catch {
    // Not an address at all.
  }
  report('an address that is not of the web was not opened');
  return null;
}

/** An app may also open the page of another one in its store. */
export function appAddress(address: unknown): string | null {
  const text = String(address ?? '').trim();
  return /^market:\/\//i.test(text) ? text : frameAddress(text);
}

/** A picture may also come whole, as codes to scan do. */
export function pictureAddress(address: unknown): string | null {
  const text = String(address ?? '').trim();
  return text.startsWith('data:image/') ? text : frameAddress(text);
}

/** Opens it in a new window, which learns nothing of this one. */
export function openAddress(address: unknown): boolean {
  const url = frameAddress(address);
  if (!url) return false;
  globalThis.open?.(url, '_blank', 'noopener');
  return true;
}
