import { splitList } from '../../src/core/splitList';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { profileOf } from './profile';
import { row, table } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';

// Portrait frames. A player gets a frame as a reward, activates it himself, and can then wear it.

/** States of a portrait frame. The player activates a frame that is `READY`; then he can wear it. */
const LOCKED = 0;
export const READY = 1;
export const OWNED = 2;

interface Frame {
  state: number;
  /** Server seconds; 0 means that the frame never expires. */
  endTime: number;
}

interface Frames {
  worn: number;
  held: Record<string, Frame>;
}

/** Frames that every player can activate. */
const FIRST_FRAMES = [1, 4];

const firstFrames = (): Frames => ({
  worn: 0,
  held: Object.fromEntries(FIRST_FRAMES.map((id) => [id, { state: READY, endTime: 0 }])),
});

/** The player's frames, including those that have expired but are not removed yet. */
export const framesHeld = (player: Player): DeepReadonly<Frames['held']> => player.look('frames', firstFrames).held;

/** The player's portrait frames. Removes those that have expired. */
export function framesOf(player: Player, now: number): Frames {
  const frames = player.slice('frames', firstFrames);
  for (const [id, { endTime }] of Object.entries(frames.held)) {
    if (!endTime || endTime > now) continue;
    delete frames.held[id];
    if (frames.worn === Number(id)) frames.worn = 0;
  }
  return frames;
}

/** The portrait of a player as "hero id:frame id". */
export const portraitOf = (player: Player, now: number): string =>
  `${profileOf(player).icon}:${framesOf(player, now).worn}`;

/** All portrait frames of the game with their state for this player, and the id of the frame that he wears. */
export function frameInfo(player: Player, now: number): Init<Reply<'ProtoPlayer_PlayerTitleInfoReq'>> {
  const { worn, held } = framesOf(player, now);
  return {
    titleId: worn,
    playerTitle: [...table('HEAD_FRAME').keys()].map((id) => ({
      titleId: Number(id),
      ...(held[id] ?? { state: LOCKED, endTime: 0 }),
    })),
  };
}

/** Unlocks the frames among the items of a reward text. The player activates them himself. */
export function giveFrames(context: Context, rewards: string): void {
  const frames = framesOf(context.player, context.now);
  const ids = splitList(rewards).map((text) => row('ITEM', text.split(':')[1])?.data ?? '');
  const newIds = ids.filter((id) => row('HEAD_FRAME', id) && !frames.held[id]);
  for (const id of newIds) frames.held[id] = { state: READY, endTime: 0 };
  if (newIds.length) context.pushAfter('ProtoPlayer_PlayerTitleInfoReq', frameInfo(context.player, context.now));
}

/** Gives the player a frame until `endTime`. He activates it himself. */
export function lendFrame(context: Context, id: number, endTime: number): void {
  const { held } = framesOf(context.player, context.now);
  held[id] = { state: held[id]?.state ?? READY, endTime };
  context.pushAfter('ProtoPlayer_PlayerTitleInfoReq', frameInfo(context.player, context.now));
}
