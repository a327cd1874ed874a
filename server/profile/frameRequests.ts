import { onBasicBonus } from '../player/bonuses';
import { frameInfo, framesOf, framesHeld, OWNED, READY } from '../player/frames';
import { afterEachAnswer, on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { sendHeroProps } from '../heroes/heroRequests';

const bonusOf = (player: Player): string =>
  Object.entries(framesHeld(player))
    .flatMap(([id, { state }]) => (state === OWNED ? (row('HEAD_FRAME', id)?.prop ?? []) : []))
    .join(',');
onBasicBonus(bonusOf);

const told = new WeakMap<Player, string>();

/** What frames give heroes changes with a new one, and as soon as one has run out. */
afterEachAnswer((context) => {
  const { player, now } = context;
  if (Object.values(framesHeld(player)).some(({ endTime }) => endTime && endTime <= now)) framesOf(player, now);
  const bonus = bonusOf(player);
  const before = told.get(player);
  told.set(player, bonus);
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

/** The frame that he wears already is taken off. */
on('ProtoPlayer_PlayerUseTitleReq', ({ titleId }, { player, now }) => {
  const own = framesOf(player, now);
  need(own.held[titleId]?.state === OWNED);
  own.worn = own.worn === titleId ? 0 : titleId;
  return { titleId: own.worn };
});
