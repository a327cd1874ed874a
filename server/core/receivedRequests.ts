import type { Messages } from '../../src/generated/proto/messages';
import { decode, type MessageName } from '../../src/proto/codec';
import { type RequestName, requestName, requestType } from '../../src/proto/Proto';
import type { GameServer } from './GameServer';
import { lettersIn, maxLetters } from './lengths';
import { need } from './Refusal';

// Requests are decoded in two steps: the frame when a message arrives, and the content when it is the player's turn.

/** A request whose content is not decoded yet. */
export interface ReceivedRequest {
  name: RequestName;
  header: Messages['Proto.Header'];
  content: Uint8Array;
}

/** Reads which request a message contains. Returns undefined if it is damaged or of an unknown kind. */
export function decodeFrame(server: GameServer, message: Buffer): ReceivedRequest | undefined {
  let frame;
  try {
    frame = decode('Proto.Message', message);
  } catch {
    return undefined;
  }
  const { header } = frame;
  const name = requestName(header?.code ?? 0);
  if (!header || !name) {
    server.notice(`ignored a request with the unknown code ${header?.code}`);
    return undefined;
  }
  return { name, header, content: frame.request?.value ?? new Uint8Array() };
}

/** Decodes the content of a request. Throws if it is invalid, or longer than the game's own client ever sends. */
export function decodeRequest({ name, content }: ReceivedRequest): object {
  const request = decode(requestType(name) as MessageName, content);
  need(lettersIn(request) <= maxLetters(name));
  return request;
}
