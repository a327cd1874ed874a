import { vi } from 'vitest';
import { Requests } from '../Requests';

/** The requests that were caught, until the test empties the list. */
export const sent: [code: number, body: unknown][] = [];

/** Keeps requests from the network. With `oneOpen` a second one of a kind is refused while the first stands in the list. */
export function catchRequests({ oneOpen = false } = {}): void {
  vi.spyOn(Requests, 'send').mockImplementation(
    (code, body) => !(oneOpen && Requests.isOpen(code)) && sent.push([code, body]) > 0,
  );
  if (oneOpen) vi.spyOn(Requests, 'isOpen').mockImplementation((code) => sent.some(([open]) => open === code));
}
