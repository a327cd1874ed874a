/*
 * Answers requests that set a player's level, send him a reward mail, set a building, open
 * campaign stages, forget his payments or start a battle between two given teams. Every handler
 * calls allow first, so on a server not started for developers the request is refused before
 * anything changes. The work itself is left to the imported features.
 */
import { attributes, changeAll, LEVEL } from '../attributes';
import { sandbox } from '../battles';
import type { Context } from '../Context';
import { on } from '../handlers';
import { sendMail, MailKind } from '../mails';
import { forgetPayments } from '../payments';
import { need } from '../Refusal';
import { pieces } from '../rewards';
import { row } from '../tables';
import { openStages } from './campaign';
import { setBuilding } from './manor';

/** Only a server that was started for developers obeys these. */
const allow = ({ server }: Context) => need(server.forDevelopers);

on('ProtoPlayer_PlayerGmChargeLvReq', ({ lv }, context) => {
  allow(context);
  need(row('USERLV', lv));
  // changeAll takes differences, not new values: from level 30, a wanted 50 passes +20 and a
  // wanted 10 passes -20.
  changeAll(context, { [LEVEL]: lv - attributes(context.player)[LEVEL] });
});

on('ProtoMail_MailGMAddSysMailReq', ({ rewardStr }, context) => {
  allow(context);
  // The same string becomes the rewards of the letter, so a piece with an id or count of zero or
  // less is refused before sending.
  need(pieces(rewardStr).every(({ id, count }) => id > 0 && count > 0));
  const letter = { kind: MailKind.SYSTEM, title: 'Test', text: rewardStr, rewards: rewardStr, sender: 'Developers' };
  sendMail(context.server, context.player, letter);
});

on('ProtoManor_ManorSetBuildLvReq', ({ manorId, level }, context) => {
  allow(context);
  setBuilding(context, manorId, level);
});

on('ProtoCampaign_CampaignOpenCityTestReq', ({ cityId, index }, context) => {
  allow(context);
  openStages(context.player, cityId, index);
});

on('ProtoActivity_TestClearPayDataReq', (_request, context) => {
  allow(context);
  forgetPayments(context.player);
});

/** A battle of two made-up teams, to be changed in the editor. */
on('ProtoCampaign_CampaignInstBattleReq', ({ instAtkId, instDefId }, context) => {
  allow(context);
  context.push('ProtoCampaign_CampaignBatValidReq', sandbox(instAtkId, instDefId));
});
