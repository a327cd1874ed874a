import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import {
  enemyBuffs,
  MOST_GUARDS,
  ownBuffs,
  reachedChapter,
  readGuards,
  waitingOffers,
} from '../../src/pve/west/westRules';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { strengthen } from '../battle/strengthen';
import { numberSetting, row, setting, table } from '../core/tables';
import type { BattleSetup } from '../../src/battle/sim/types';
import { powerOf } from '../heroes/heroPower';
import {
  type West,
  westernCampaignOf,
  westToday,
  stageExists,
  bonusOf,
  lastStage,
  sumOfStars,
  recordsById,
  guardsText,
} from './westernRun';

// Buffs in the western campaign. The player buys his with stars; his enemies have some if he has too few guards.

/** The buffs chosen in this run help the player. The enemies are stronger if earlier chapters have few guards. */
export function addBuffs({ atkInfos, defInfos }: BattleSetup, player: Player, { best, guards, run }: West): void {
  const buffsOffered = (stage: number) => row('FB_WEST', stage)?.buff;
  strengthen(atkInfos, ownBuffs(run.choices, buffsOffered, bonusOf));

  const chapters = [...table('FB_WEST_LIST').values()];
  const currentChapter = reachedChapter(lastStage(best), stageExists);
  const heroes = heroesOf(player);
  const guardPowerOf = (chapter: number) =>
    powerOf(
      player,
      (guards[chapter] ?? []).flatMap((uid) => heroes[uid] ?? []),
    );
  const neededSecurity = numberSetting(Setting.WEST_SECURITY);
  strengthen(defInfos, enemyBuffs(chapters, currentChapter, guardPowerOf, bonusOf, neededSecurity));
}

/** The player chooses a buff at a stage that offers some, and pays with stars of this run. Option 0 is none. */
on('ProtoCampaign_CampaignBuyFbWestBuffReq', ({ type: option }, context) => {
  const { run } = westToday(context);
  const [stage] = waitingOffers([...table('FB_WEST').values()], lastStage(run.choices), lastStage(run.stars));
  const prices = [0, ...splitList(setting(Setting.WEST_BUFF_PRICES)).map(Number)];
  need(stage && option in prices && prices[option] <= sumOfStars(run.stars) - run.spent);
  run.choices[stage.id] = option;
  run.spent += prices[option];
  return { ustar: run.spent, buff: recordsById(run.choices) };
});

/** Sets the guards of the chapters that the request names. A request without chapters removes all guards. */
on('ProtoCampaign_CampaignSetFbWestTeamsReq', ({ teams }, context) => {
  const west = westernCampaignOf(context.player);
  const changes = readGuards(teams);
  const guards = changes.size ? { ...west.guards } : {};
  for (const [chapter, uids] of changes) {
    need(chapter < reachedChapter(lastStage(west.best), stageExists) && uids.length <= MOST_GUARDS);
    if (uids.length) guards[chapter] = uids;
    else delete guards[chapter];
  }
  const heroUids = Object.values(guards).flat();
  const isEachOnce = new Set(heroUids).size === heroUids.length;
  need(isEachOnce && heroUids.every((uid) => heroesOf(context.player)[uid]));
  west.guards = guards;
  return { teams: guardsText(west) };
});
