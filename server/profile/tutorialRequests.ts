import { cleanName } from '../../src/core/cleanName';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { LanguageConfig } from '../../src/core/LanguageConfig';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { afterEachReply, on } from '../core/handlers';
import { FIRST_HEROES } from '../heroes/heroes';
import { isMisleading, isTaken, takeName, WRONG_SIGNS_TEXT } from './playerNames';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { row } from '../core/tables';
import { tutorialOf } from '../player/tutorial';
import { sampleBattle } from '../battle/battleSetup';

const NAME_TAKEN_TEXT = 105206;

/** The teams of the battle that a new player watches first: his own heroes against the defenders of the first city. */
const FIRST_BATTLE: Record<number, Parameters<typeof sampleBattle>[0]> = {
  1: { stage: 'newcomer', heroes: FIRST_HEROES, power: 80_000 },
  2: { stage: 'Millbrook', chief: 1007 },
};

/**
 * Sends a battle between two sample teams. Players can request only the battle of the tutorial. Developers can request
 * any teams, and change them in the battle editor.
 */
on('ProtoCampaign_CampaignInstBattleReq', ({ instAtkId, instDefId }, context) => {
  const [own, enemy] = [instAtkId, instDefId].map((id) => FIRST_BATTLE[id] ?? { stage: String(id) });
  need(context.server.forDevelopers || (FIRST_BATTLE[instAtkId] && FIRST_BATTLE[instDefId]));
  context.push('ProtoCampaign_CampaignBatValidReq', sampleBattle(own, enemy));
});

function saveStep(step: number, { player, server }: Context): void {
  const tutorial = tutorialOf(player, server);
  if (!row('GUIDE', step)?.record || tutorial.done.includes(step)) return;
  tutorial.step = step;
  tutorial.done.push(step);
}

on('ProtoPlayer_PlayerSaveGuideStepReq', ({ guideStep }, context) => saveStep(guideStep, context));

// Saves a step of the tutorial together with the request that completes it. If only the client saved the step, a player
// who closes the game before that would be rewarded twice.
afterEachReply((context) => {
  if (context.guideStep) saveStep(context.guideStep, context);
});

on('ProtoPlayer_PlayerModifyNameReq', ({ name }, context) => {
  const { player, server } = context;
  const own = tutorialOf(player, server);
  // The player can always keep his name: it costs nothing, and newer rules for names do not apply.
  if (own.named && name === profileOf(player).name) return { name };
  need(name.length >= LanguageConfig.PLAYER_NAME_LENGTH_MIN && name.length <= 14, Text.NAME_LENGTH);
  need(cleanName(name) === name && !isMisleading(name), WRONG_SIGNS_TEXT);
  need(!isTaken(server, name, player), NAME_TAKEN_TEXT);
  if (own.named) pay(context, `3:${GameDataConfig.RESOURCE_ID_CHANGE_NAME}:1`);
  own.named = true;
  takeName(server, name, player);
  profileOf(player).name = name;
  return { name };
});
