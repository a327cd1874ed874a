import { hunterOf } from '../../server/modes/monsterHunter';
import { sendQuarryResult } from '../../server/field/quarries';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { removeSite, siteAt } from '../../server/field/sites';
import { isOpen } from '../../server/player/functions';
import { row, table } from '../../server/core/tables';
import { strongestTeam } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { cellOfKey } from '../../src/fieldmap/grid';
import { followingStage, reachedChapter } from '../../src/pve/west/westRules';
import type { Bot } from './Bot';
import { eternalTowerOf } from '../../server/modes/towerTeams';
import { heroesByPower } from '../../server/heroes/heroPower';

// What the computer player of `tools/pace.ts` does each day in the battle modes beside the campaign.

const GUARDS_PER_CHAPTER = 5;
const MOST_HUNTS = 20;
const PAID_REFRESH = 2;
/** Several attacks beat a master who has up to this many times the bot's power. */
const MASTER_POWER_FACTOR = 1.5;

const stageExists = (stage: number) => !!row('FB_WEST', stage);

/** The last stage of the western campaign that the bot has won in this attempt, and in all attempts; 0 for none. */
function lastStagesWon(bot: Bot): { now: number; ever: number } {
  const { nfloor, hfloor } = bot.send('ProtoCampaign_CampaignGetFbWestReq', {})!;
  return { now: nfloor.at(-1)?.id ?? 0, ever: hfloor.at(-1)?.id ?? 0 };
}

/** Plays one day of the western campaign, which can be started again. Then stations guards in the chapters won. */
function playWesternCampaign(bot: Bot): void {
  fightThroughStages(bot);
  const canStartAgain = !!bot.send('ProtoCampaign_CampaignResetFbWestReq', {});
  if (canStartAgain) fightThroughStages(bot);
  const chaptersWon = reachedChapter(lastStagesWon(bot).ever, stageExists) - 1;
  stationGuards(bot, chaptersWon);
}

/** The bosses of a stage, the hardest first. The bot needs to beat one of them. */
const BOSSES = [3, 2, 1];

const battleId = (stage: number, boss: number): number => 100 * stage + boss;

/** Sweeps stages (wins them without a battle), then fights the next ones until the bot loses against all bosses of one. */
function fightThroughStages(bot: Bot): void {
  bot.send('ProtoCampaign_CampaignSweepFbWestReq', {});
  let hasWon: boolean;
  do {
    buyBuffs(bot);
    // After the last stage, this is a number without a stage, whose battle the server refuses.
    const canBeBeyondLast = true;
    const stage = followingStage(lastStagesWon(bot).now, stageExists, canBeBeyondLast);
    hasWon = BOSSES.some((boss) => bot.battle(BattleType.COMBAT_TYPE_ZSXY, battleId(stage, boss)));
  } while (hasWon);
}

/** Buys the dearest buff that the bot can pay, for each stage that offers buffs. Option 0 buys none. */
function buyBuffs(bot: Bot): void {
  for (let type = 3; type >= 0;) if (!bot.send('ProtoCampaign_CampaignBuyFbWestBuffReq', { type })) type--;
}

/** Stations five heroes in each chapter that the bot has won. The strongest guard the last chapter. */
function stationGuards(bot: Bot, chaptersWon: number): void {
  const heroes = heroesByPower(bot.player).map(({ hero }) => hero.uid);
  for (let chapter = chaptersWon, i = 0; chapter > 0; chapter--, i += GUARDS_PER_CHAPTER) {
    const guards = heroes.slice(i, i + GUARDS_PER_CHAPTER);
    bot.send('ProtoCampaign_CampaignSetFbWestTeamsReq', { teams: [chapter, ...guards].join(':') });
  }
}

/** Number of the team with which the bot climbs the tower. */
const TOWER_TEAM = 1;

/** Climbs the tower with the strongest team as long as it wins. */
function climbTower(bot: Bot): void {
  const { player } = bot;
  bot.send('ProtoCampaign_CampaignSaveTowerForeverHeroReq', { index: TOWER_TEAM, heroStr: strongestTeam(player) });
  const layerOfTeam = () => eternalTowerOf(player).teams[TOWER_TEAM].layer;
  let layerBefore: number;
  do {
    layerBefore = layerOfTeam();
    attackLayerAbove(bot);
  } while (layerOfTeam() !== layerBefore);
}

/** Attacks the first place of the layer above that the server allows. The server also computes the battle. */
function attackLayerAbove(bot: Bot): void {
  const { layer, position } = eternalTowerOf(bot.player).teams[TOWER_TEAM];
  // Layer 1 is the highest. A team that is not in the tower yet begins in the lowest layer.
  const layerAbove = layer ? layer - 1 : table('TOWER_FOREVER').size;
  const attack = (place: number) =>
    bot.send('ProtoCampaign_CampaignBatValidReq', {
      type: BattleType.COMBAT_TYPE_TOWER,
      instId: TOWER_TEAM,
      params: `${layerAbove},${place}`,
    });
  // From the tower, lines lead to the place with the same number and to the one before it. From outside, place 1 is open.
  const placesToTry = [position, position - 1, 1];
  for (const place of placesToTry) if (attack(place)) return;
}

/** Summons a monster for a battle: the master (the boss of the stage) if possible. Returns its place in the list. */
function summonMonster(bot: Bot): number | undefined {
  for (const index of [MASTER, 0, 1, 2])
    if (bot.send('ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq', { index })) return index;
  return undefined;
}

/** Gives the bot the reward for a monster at once, without a march and a battle. */
function winMonster(server: Bot['server'], cell: number): void {
  const { quarry } = siteAt(server, cellOfKey(cell))!;
  removeSite(server, cell);
  sendQuarryResult(server, quarry!, true);
}

/** Hunts each monster that the strongest team can beat. */
function huntMonsters(bot: Bot): void {
  const { player, server } = bot;
  bot.send('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq', {});
  for (let tries = 0; tries < MOST_HUNTS; tries++) {
    // New monsters may be weaker.
    bot.send('ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq', { refreshType: PAID_REFRESH });
    const index = summonMonster(bot);
    if (index === undefined) return;
    const { cell, power } = hunterOf(player).slots[index];
    // A master keeps his wounds until the next battle. So several attacks can beat one who is stronger than the bot.
    const beatablePower = bot.power * (index === MASTER ? MASTER_POWER_FACTOR : 1);
    if (power > beatablePower) continue;
    winMonster(server, cell);
  }
}

interface Mode {
  id: FunctionManageIdx;
  play(bot: Bot): void;
  /** The bot's progress in this mode, as text. */
  reached(bot: Bot): string;
}

export const modes: Record<string, Mode> = {
  hunt: {
    id: FunctionManageIdx.INSTANCE_GWLR,
    play: huntMonsters,
    reached: ({ player }) => `level ${hunterOf(player).level}`,
  },
  tower: {
    id: FunctionManageIdx.HOME_TOWER,
    play: climbTower,
    reached: ({ player }) => `layer ${eternalTowerOf(player).teams[1]?.layer ?? 0}`,
  },
  west: {
    id: FunctionManageIdx.INSTANCE_ZSXY,
    play: playWesternCampaign,
    reached(bot) {
      const { hfloor, hstar } = bot.send('ProtoCampaign_CampaignGetFbWestReq', {})!;
      return `${hfloor.at(-1)?.id ?? 0} (${hstar} stars)`;
    },
  },
};

export function playModes(bot: Bot): void {
  for (const { id, play } of Object.values(modes)) if (isOpen(bot.player, id)) play(bot);
}

export const progressOf = (bot: Bot): string =>
  Object.entries(modes)
    .filter(([, { id }]) => isOpen(bot.player, id))
    .map(([name, { reached }]) => `${name} ${reached(bot)}`)
    .join(', ');
