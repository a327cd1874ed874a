/*
 * Lists a player's head frames, activates one that is ready and puts an owned one on or off. A
 * frame must pass from READY to OWNED before it can be worn.
 */
import { frameInfo, frames, OWNED, READY } from '../frames';
import { on } from '../handlers';
import { need } from '../Refusal';
import { row } from '../tables';

on('ProtoPlayer_PlayerTitleInfoReq', (_request, { player, now }) => frameInfo(player, now));

on('ProtoPlayer_PlayerActivateTitleReq', ({ titleId }, { player, now }) => {
  const frame = frames(player, now).held[titleId];
  need(frame?.state === READY);
  const seconds = row('HEAD_FRAME', titleId)?.time ?? 0;
  frame.state = OWNED;
  // The time runs from activation, not from when the frame became ready; without a time in the
  // table the end stays 0.
  frame.endTime = seconds ? Math.floor(now) + seconds : 0;
  return { playerTitle: { titleId, ...frame } };
});

/** The frame that he wears already is taken off. */
on('ProtoPlayer_PlayerUseTitleReq', ({ titleId }, { player, now }) => {
  const own = frames(player, now);
  need(own.held[titleId]?.state === OWNED);
  own.worn = own.worn === titleId ? 0 : titleId;
  return { titleId: own.worn };
});
