import { onBasicBonus } from '../player/bonuses';
import { frameInfo, framesOf, framesHeld, OWNED, READY } from '../player/frames';
import { afterEachReply, on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';

const bonusOf = (player: Player): string =>
  Object.entries(framesHeld(player))
    .flatMap(([id, { state }]) => (state === OWNED ? (row('HEAD_FRAME', id)?.prop ?? []) : []))
    .join(',');
onBasicBonus(bonusOf);

const lastBonuses = new WeakMap<Player, string>();

/**
 * Sends the heroes' attributes again when the bonus of the frames has changed, by a new frame or by one that has
 * expired.
 */
afterEachReply((context) => {
  const { player, now } = context;
  if (Object.values(framesHeld(player)).some(({ endTime }) => endTime && endTime <= now)) framesOf(player, now);
  const bonus = bonusOf(player);
  const before = lastBonuses.get(player);
  lastBonuses.set(player, bonus);
  if (before !== undefined && before !== bonus) sendHeroProps(context, Object.values(heroesOf(player)));
});

on('ProtoPlayer_PlayerTitleInfoReq', (_request, { player, now }) => frameInfo(player, now));

on('ProtoPlayer_PlayerActivateTitleReq', ({ titleId }, { player, now }) => {
  const frame = framesOf(player, now).held[titleId];
  need(frame?.state === READY);
  const seconds = row('HEAD_FRAME', titleId)?.time ?? 0;
  frame.state = OWNED;
  frame.endTime = seconds ? Math.floor(now) + seconds : 0;
  return { playerTitle: { titleId, ...frame } };
});

/** Puts on a frame, or takes it off if the player already wears it. */
on('ProtoPlayer_PlayerUseTitleReq', ({ titleId }, { player, now }) => {
  const frames = framesOf(player, now);
  need(frames.held[titleId]?.state === OWNED);
  frames.worn = frames.worn === titleId ? 0 : titleId;
  return { titleId: frames.worn };
});
