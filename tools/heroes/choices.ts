import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { CampaignHeroAndArmyInfo, Row } from '../../src/battle/sim/types';
import { rowsOf } from '../../src/battle/testing/sampleBattle';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { sitePercent, grantFactor } from '../../src/hero/tactics/tacticRules';
import { matchOf, SHARE_FACTORS } from '../../src/hero/troops/troopRules';
import { readTable } from '../content/tables';
import { addAttributes, heroes, measure } from './measureChoice';

/**
 * Prints how often a team wins because of one good choice, such as troops that suit its heroes. The other team does not
 * make the choice. `npx tsx tools/heroes/choices.ts` fights 400 battles for each choice; a number behind it changes
 * that.
 */

/** Rows of a table that the battle engine does not read, so that `rowsOf` alone cannot find it. */
const contentRows = (name: string) => rowsOf(name, { [name]: readTable(name) });
const heroById = new Map(heroes.map((hero) => [Number(hero.id), hero]));

measure('chance (for comparison)', {});

// Heroes against the opponents' kinds

const FRONT = 3;
/** Each kind of heroes is strong against one other kind. */
const weakerKind = new Map(rowsOf('HeroJob').map(({ id, restraintId }) => [id, restraintId]));
measure('heroes whose kind is strong against the opponents', {
  chooseAgainst: (against, pick) => {
    const team: Row[] = [];
    for (const { potential } of against) {
      // Close fighters stand in front, as in any team.
      const range = team.length < FRONT ? 1 : 2;
      const free = heroes.filter((hero) => hero.potential === potential && hero.type === range && !team.includes(hero));
      const advantage = ({ job }: Row) =>
        against.filter((enemy) => enemy.job === weakerKind.get(job)).length -
        against.filter((enemy) => job === weakerKind.get(enemy.job)).length;
      const most = Math.max(...free.map(advantage));
      team.push(pick(free.filter((hero) => advantage(hero) === most)));
    }
    return team;
  },
});

// Troops

const armies = rowsOf('Army');
/**
 * Share by which a hero's attributes rise if his troop suits him fully and two rows of the troop's support sites
 * (upgrade steps) are complete.
 */
const SUPPORT_BONUS = 0.12;

/** How well a troop suits a hero, in percent. */
const matchWith = (army: Row, hero: Row) => matchOf(String(army.addition), hero as never);
measure('troops that suit their heroes', {
  troopOf: (hero, side, pick) => {
    const equals = armies.filter(({ quality }) => quality === Math.max(3, hero.potential));
    return side === 'chooser'
      ? equals.reduce((best, army) => (matchWith(army, hero) > matchWith(best, hero) ? army : best))
      : pick(equals);
  },
  prepare: (team) => {
    for (const unit of team) {
      const army = armies.find(({ id }) => id === unit.armyInfo!.defId)!;
      const match = matchWith(army, heroById.get(unit.heroInfo.defId)!) / 100;
      const share = match * SHARE_FACTORS[army.quality] * SUPPORT_BONUS;
      const tenThousandths = 10_000 * share;
      addAttributes(unit, `atk_${tenThousandths},def_${tenThousandths},maxhp_${tenThousandths}`);
    }
  },
});

// Fates: bonuses for certain heroes who fight in the same team

const FATE_LEVEL = 5;
const fates = contentRows('HeroYuan').map(({ heroStr, prop }) => ({
  bound: String(heroStr).split(',').map(Number),
  prop: String(prop).split('|')[FATE_LEVEL - 1],
}));
/** Strengthens the heroes of a fate if all of them are in the team. */
function applyFates(team: CampaignHeroAndArmyInfo[]): void {
  const ids = team.map(({ heroInfo }) => heroInfo.defId);
  for (const { bound, prop } of fates)
    if (bound.every((id) => ids.includes(id)))
      for (const unit of team) if (bound.includes(unit.heroInfo.defId)) addAttributes(unit, prop);
}
measure(`heroes with a common fate of level ${FATE_LEVEL}`, {
  chooseTeam: (pick, seed) => {
    const team = fates[seed % fates.length].bound.map((id) => heroById.get(id)!);
    while (team.length < MAX_TEAM_HEROES) team.push(pick(heroes.filter((hero) => !team.includes(hero))));
    return team;
  },
  prepare: applyFates,
});

// Tactics: each has a skill, and sites that strengthen the heroes. A site gives more if a hero who meets its conditions
// is on it.

/** Id of the tactic that is measured. Its sites have the ids that follow. */
const TACTIC = 1000;
const NEXT_TACTIC = 2000;
const tacticRows = contentRows('Method');
const tactic = tacticRows.find(({ id }) => id === TACTIC)!;
const sites = tacticRows.filter(({ id, prop }) => id < NEXT_TACTIC && prop);

/**
 * Factor for the attributes that a site gives. The hero on it has no stars, and meets all of its conditions or none.
 */
function siteFactor(site: Row, meetsConditions: boolean): number {
  const additions = meetsConditions ? site.ban_addition1 + site.ban_addition2 + site.ban_addition3 : 0;
  return grantFactor(sitePercent(0, additions));
}

measure('a tactic with the required heroes on its sites, against one with others', {
  prepare: (team, side) => {
    const meetsConditions = side === 'chooser';
    for (const unit of team)
      for (const site of sites) addAttributes(unit, String(site.prop), siteFactor(site, meetsConditions));
  },
});
measure('a tactic, against a team without one', {
  prepare: (team, side, setup) => {
    if (side === 'opponent') return;
    const isAttacker = setup.atkInfos === team;
    (isAttacker ? setup.atkBaseArr : setup.defBaseArr)![0].baseMap = {
      [BattleConfig.UNIT_TYPE_EQUIP]: { idStr: '0', skills: { [tactic.skill]: 1 } },
    };
    for (const unit of team) for (const site of sites) addAttributes(unit, String(site.prop), siteFactor(site, false));
  },
});

// The teams that the game recommends to players

const recommended = contentRows('LineupRecommend').filter(
  ({ heroid }) => String(heroid).split(',').length === MAX_TEAM_HEROES,
);
for (const { title, heroid } of recommended)
  measure(`"${title}", as it is recommended`, {
    chooseTeam: () =>
      String(heroid)
        .split(',')
        .map((id) => heroById.get(Number(id))!),
    prepare: applyFates,
  });
