import { eternalTowerOf } from '../../server/modes/eternalTower';
import { hunterOf } from '../../server/modes/monsterHunt';
import { sendQuarryResult } from '../../server/field/quarries';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { removeSite, siteAt } from '../../server/field/sites';
import { isOpen } from '../../server/player/functions';
import { heroesByPower } from '../../server/heroes/heroes';
import { row, table } from '../../server/core/tables';
import { strongestTeam } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { cellOfKey } from '../../src/fieldmap/grid';
import { nextStage } from '../../src/pve/west/westRules';
import type { Bot } from './Bot';

const stageExists = (stage: number) => !!row('FB_WEST', stage);

/**
 * Plays one day of the western campaign: sweeps stages (wins them without a battle), buys buffs, and fights the hardest
 * boss that the bot can beat.
 */
function playWesternCampaign(bot: Bot): void {
  const info = () => bot.send('ProtoCampaign_CampaignGetFbWestReq', {})!;
  const run = () => {
    bot.send('ProtoCampaign_CampaignSweepFbWestReq', {});
    for (;;) {
      for (let type = 3; type >= 0;) if (!bot.send('ProtoCampaign_CampaignBuyFbWestBuffReq', { type })) type--;
      const stage = nextStage(info().nfloor.at(-1)?.id ?? 0, stageExists, true);
      if (![3, 2, 1].some((boss) => bot.battle(BattleType.COMBAT_TYPE_ZSXY, 100 * stage + boss))) return;
    }
  };
  run();
  if (bot.send('ProtoCampaign_CampaignResetFbWestReq', {})) run();
  const heroes = heroesByPower(bot.player).map(({ hero }) => hero.uid);
  const chapters = Math.floor(nextStage(info().hfloor.at(-1)?.id ?? 0, stageExists, true) / 100) - 1;
  for (let chapter = chapters, i = 0; chapter > 0; chapter--, i += 5)
    bot.send('ProtoCampaign_CampaignSetFbWestTeamsReq', { teams: [chapter, ...heroes.slice(i, i + 5)].join(':') });
}

/** Climbs the tower with the strongest team as long as it wins. */
function climbTower(bot: Bot): void {
  const { player } = bot;
  bot.send('ProtoCampaign_CampaignSaveTowerForeverHeroReq', { index: 1, heroStr: strongestTeam(player) });
  for (;;) {
    const { layer, position } = eternalTowerOf(player).teams[1];
    const above = layer ? layer - 1 : table('TOWER_FOREVER').size;
    const battles = [position, position - 1, 1].map((place) => ({
      type: BattleType.COMBAT_TYPE_TOWER,
      instId: 1,
      params: `${above},${place}`,
    }));
    battles.find((battle) => bot.send('ProtoCampaign_CampaignBatValidReq', battle));
    if (eternalTowerOf(player).teams[1].layer === layer) return;
  }
}

/**
 * Hunts each monster that the strongest team can beat. The master (the boss of the stage) comes first, if he can be
 * summoned.
 */
function huntMonsters(bot: Bot): void {
  const { player, server } = bot;
  bot.send('ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq', {});
  const order = [MASTER, 0, 1, 2];
  for (let tries = 0; tries < 20; tries++) {
    bot.send('ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq', { refreshType: 2 });
    const index = order.find((slot) =>
      bot.send('ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq', { index: slot }),
    );
    if (index === undefined) return;
    const { cell, power } = hunterOf(player).slots[index];
    const { quarry } = siteAt(server, cellOfKey(cell))!;
    // The master (boss) keeps his wounds until the next battle. So several attacks can beat one who is stronger than
    // the bot.
    if (bot.power * (index === MASTER ? 1.5 : 1) < power) continue;
    removeSite(server, cell);
    sendQuarryResult(server, quarry!, true);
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
