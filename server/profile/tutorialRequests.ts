import { cleanName } from '../../src/core/cleanName';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { LanguageConfig } from '../../src/core/LanguageConfig';
import { Text } from '../../src/core/texts';
import { sampleBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { afterEachAnswer, on } from '../core/handlers';
import { FIRST_HEROES } from '../heroes/heroes';
import { isMisleading, isTaken, takeName, WRONG_SIGNS } from './playerNames';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { row } from '../core/tables';
import { tutorialOf } from '../player/tutorial';

const NAME_TAKEN = 105206;

/** A newcomer first watches how his heroes fight with those who hold the first city. */
const FIRST_BATTLE: Record<number, Parameters<typeof sampleBattle>[0]> = {
  1: { stage: 'newcomer', heroes: FIRST_HEROES, power: 80_000 },
  2: { stage: 'Millbrook', chief: 1007 },
};

/** Developers see any two made-up teams, which they change in the battle editor. */
on('ProtoCampaign_CampaignInstBattleReq', ({ instAtkId, instDefId }, context) => {
  const [own, enemy] = [instAtkId, instDefId].map((id) => FIRST_BATTLE[id] ?? { stage: String(id) });
  need(context.server.forDevelopers || (FIRST_BATTLE[instAtkId] && FIRST_BATTLE[instDefId]));
  context.push('ProtoCampaign_CampaignBatValidReq', sampleBattle(own, enemy));
});

function save(step: number, { player, server }: Context): void {
  const own = tutorialOf(player, server);
  if (!row('GUIDE', step)?.record || own.done.includes(step)) return;
  own.step = step;
  own.done.push(step);
}

on('ProtoPlayer_PlayerSaveGuideStepReq', ({ guideStep }, context) => save(guideStep, context));

// What a step asks for is paid once, also by those who leave while the game still shows what they got.
afterEachAnswer((context) => {
  if (context.guideStep) save(context.guideStep, context);
});

on('ProtoPlayer_PlayerModifyNameReq', ({ name }, context) => {
  const { player, server } = context;
  const own = tutorialOf(player, server);
  // Whoever keeps his name pays nothing, and need not fit rules that are younger than it.
  if (own.named && name === profileOf(player).name) return { name };
  need(name.length >= LanguageConfig.PLAYER_NAME_LENGTH_MIN && name.length <= 14, Text.NAME_LENGTH);
  need(cleanName(name) === name && !isMisleading(name), WRONG_SIGNS);
  need(!isTaken(server, name, player), NAME_TAKEN);
  if (own.named) pay(context, `3:${GameDataConfig.RESOURCE_ID_CHANGE_NAME}:1`);
  own.named = true;
  takeName(server, name, player);
  profileOf(player).name = name;
  return { name };
});
