import type { Callback } from './Callback';
import { platform } from './Platform';

/** Sends a GET request and parses the reply as JSON. */
export function getJson(url: string, ok: Callback, fail?: Callback): void {
  platform.fetchJson(url, { 'Content-Type': 'application/json' }).then(
    (answer) => ok.runWith(answer),
    (error) => fail?.runWith(error),
  );
}
