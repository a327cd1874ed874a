import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { CampaignBatBaseInfo, CampaignHeroAndArmyInfo, HeroBattleInfo } from '../../src/battle/sim/types';
import { attributesOf, PROSPERITY, TERRITORY } from '../player/attributes';
import { lordUnits, teamSkills } from '../player/bonuses';
import { heroesOf, type Hero } from '../heroes/heroes';
import { troopsOf, troopUid } from '../troops/troops';
import type { Player } from '../core/Player';
import { troopSkills } from '../troops/troopSkills';
import { troopValues } from '../troops/troopAttributes';
import { sharedBonuses } from '../heroes/heroBonuses';
import { heroAttributes } from '../heroes/heroAttributes';
import { powerOfValues } from '../heroes/heroPower';
import { battleSkills } from '../heroes/heroSkills';

// What a player brings into a battle: the heroes of a team with their soldiers (`fightersOf`), and what he himself adds
// to his side (`playerSide`).

/**
 * The heroes of a team and their soldiers, as battle data. `team` lists the heroes' uids by their position on the
 * battlefield, with -1 for an empty one: "12,-1,7".
 */
export function fightersOf(player: Player, team: string): CampaignHeroAndArmyInfo[] {
  const heroes = heroesOf(player);
  const commonBonuses = sharedBonuses(player);
  return team
    .split(',')
    .map(Number)
    .flatMap((uid, index) => {
      const hero = heroes[uid];
      if (!hero) return [];

      const props = heroAttributes(hero, player, commonBonuses);
      // Each hero begins the battle with full health.
      props.hp = props.maxhp;
      const heroInfo = {
        heroUid: String(uid),
        defId: hero.id,
        lv: hero.level,
        star: hero.star,
        rank: hero.rank,
        talent: hero.talents,
        qua: hero.quality,
        skill: Object.fromEntries(battleSkills(player, hero).map(({ id, level }) => [id, level])),
        props,
        power: powerOfValues(props),
      };

      const armyInfo = soldiersOf(player, hero, props);
      return [{ pos: index + 1, heroInfo, ...(armyInfo ? { armyInfo } : {}) }];
    });
}

/** Shares of a hero's attributes that his soldiers get in addition to those of their troop type. */
const SOLDIERS_SHARE = { atk: 0.4, def: 0.6, maxhp: 0.4 };
const ATTACK_SPEED_OF_SOLDIERS = 700;

/**
 * The soldiers who fight beside a hero, as battle data. They add a share of his attributes (`heroProps`) to those of
 * their troop type, so a better hero also has better soldiers. Undefined if the hero has no troop.
 */
function soldiersOf(player: Player, hero: Hero, heroProps: Record<string, number>): HeroBattleInfo | undefined {
  const troop = troopsOf(player)[hero.troop];
  if (!troop) return undefined;

  const { atk, def, maxhp } = troopValues(player, troop);
  const hp = Math.round(heroProps.maxhp * SOLDIERS_SHARE.maxhp) + maxhp;
  const soldierProps = {
    ...heroProps,
    atk: Math.round(heroProps.atk * SOLDIERS_SHARE.atk) + atk,
    def: Math.round(heroProps.def * SOLDIERS_SHARE.def) + def,
    maxhp: hp,
    hp,
    atkspd: ATTACK_SPEED_OF_SOLDIERS,
  };

  return {
    heroUid: String(troopUid(player, hero.troop)),
    defId: hero.troop,
    lv: troop.level,
    star: troop.star,
    props: soldierProps,
    // The same factors as in `powerOfValues`.
    power: soldierProps.atk * 10 + soldierProps.def * 5 + hp,
    skill: Object.fromEntries(troopSkills(troop).map((id) => [id, 1])),
  };
}

/** What the player himself adds to his side, such as skills of his equipment and his territory level. */
export function playerSide(player: Player): CampaignBatBaseInfo {
  const skills = teamSkills(player);
  const baseMap = lordUnits(player);
  if (Object.keys(skills).length) baseMap[BattleConfig.UNIT_TYPE_EQUIP] = { idStr: '0', skills };
  const zhanguLv = baseMap[BattleConfig.UNIT_TYPE_ZHANGU]?.intMap?.lv;
  const { [PROSPERITY]: boomLv, [TERRITORY]: homeLv } = attributesOf(player);
  return { playerUid: String(player.uid), isPlayer: 1, boomLv, homeLv, baseMap, ...(zhanguLv && { zhanguLv }) };
}
