import { splitList } from '../../src/core/splitList';
import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { profileOf } from './profile';
import { row, table } from '../core/tables';

export const READY = 1;
export const OWNED = 2;

interface Frame {
  state: number;
  /** 0 never runs out. */
  endTime: number;
}

interface Frames {
  worn: number;
  held: Record<string, Frame>;
}

/** Everybody can activate these. */
const FIRST_FRAMES = [1, 4];

const firstFrames = (): Frames => ({
  worn: 0,
  held: Object.fromEntries(FIRST_FRAMES.map((id) => [id, { state: READY, endTime: 0 }])),
});

/** Also those that have just run out. */
export const framesHeld = (player: Player): Readonly<Frames['held']> => player.look('frames', firstFrames).held;

export function framesOf(player: Player, now: number): Frames {
  const own = player.slice('frames', firstFrames);
  for (const [id, { endTime }] of Object.entries(own.held)) {
    if (!endTime || endTime > now) continue;
    delete own.held[id];
    if (own.worn === Number(id)) own.worn = 0;
  }
  return own;
}

/** Whose head stands for a player, and the frame around it. */
export const portraitOf = (player: Player, now: number): string =>
  `${profileOf(player).icon}:${framesOf(player, now).worn}`;

export function frameInfo(player: Player, now: number): Init<Reply<'ProtoPlayer_PlayerTitleInfoReq'>> {
  const { worn, held } = framesOf(player, now);
  return {
    titleId: worn,
    playerTitle: [...table('HEAD_FRAME').keys()].map((id) => ({
      titleId: Number(id),
      ...(held[id] ?? { state: 0, endTime: 0 }),
    })),
  };
}

/** Unlocks the frames among the items of a reward text; the player activates them himself. */
export function giveFrames(context: Context, rewards: string): void {
  const own = framesOf(context.player, context.now);
  const ids = splitList(rewards).map((text) => row('ITEM', text.split(':')[1])?.data ?? '');
  const fresh = ids.filter((id) => row('HEAD_FRAME', id) && !own.held[id]);
  for (const id of fresh) own.held[id] = { state: READY, endTime: 0 };
  if (fresh.length) context.pushAfter('ProtoPlayer_PlayerTitleInfoReq', frameInfo(context.player, context.now));
}

/** One that its owner activates himself, and that goes at `endTime`. */
export function lendFrame(context: Context, id: number, endTime: number): void {
  const { held } = framesOf(context.player, context.now);
  held[id] = { state: held[id]?.state ?? READY, endTime };
  context.pushAfter('ProtoPlayer_PlayerTitleInfoReq', frameInfo(context.player, context.now));
}
