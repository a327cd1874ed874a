/*
 * Fills the troop store and links two troops to heroes, then picks a troop or hero as the argument
 * of each panel. troops() stores the heroes first, loads the troops into CampData and finally
 * writes the link back to the heroes. It returns both sides so that samples can take matching
 * pairs.
 */
import { TemplateReader } from '../../../src/core/TemplateReader';
import { CampData } from '../../../src/hero/troops/CampData';
import { HeroData } from '../../../src/hero/heroes/HeroData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

/**
 * Keys are troop ids and values are hero ids.
 */
const LED_BY: Record<number, number> = { 101: 1001, 102: 1006 };

/** All troop types except the last two in their table. Two of the troop types are led by heroes. */
export function troops() {
  const all = heroes();
  const keys = ['atk', 'def', 'maxhp'];
  const ids = TemplateReader.getTemplateArray(TemplateReader.ARMY)
    .map((row) => row.id)
    .slice(0, -2);
  CampData.inst.initRefresh(2, 300);
  // Stars run from 6 down to 1 and start again, while power drops by 100 per row. Troop 101 gets
  // 10101 as its first skill.
  CampData.inst.init(
    ids.map((id, i) =>
      Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), {
        soldierId: id,
        soldierUid: BigInt(id),
        lv: 20,
        star: 6 - (i % 6),
        power: 4000 - 100 * i,
        ithero: BigInt(LED_BY[id] ?? 0),
        propvalue: [900n, 700n, 20_000n],
        patk: 150,
        pdef: 90,
        php: 1200,
        phit: 300,
        pcrit: 40,
        skills: [100 * id + 1, 12101, 12402, 12201, 0],
        armyStunt: [
          { type: 1, site: 11103 },
          { type: 2, site: 12006 },
        ],
      }),
    ),
    keys,
    [],
  );
  // The link is kept on both sides: ithero on the troop, itArmy on the hero. Changing one alone
  // would leave them in disagreement.
  for (const [id, hero] of Object.entries(LED_BY))
    if (HeroData.getHeroById(hero)) HeroData.getHeroById(hero)!.itArmy = Number(id);
  return { heroes: all, troop: CampData.inst.getCamp(101)! };
}

export const panels: PanelSamples = {
  'HERO_CAMP_UI.troops': () => {
    troops();
    return { type: 1, selectFa: 1 };
  },
  'HERO_CAMP_UI.led': () => {
    troops();
    return { selectID: 1006 };
  },
  COMMON_CAMP_REFRESHSKILL: () => ({ ID: troops().troop.id }),
  // Hero 1016, who leads no troop.
  HERO_GET_ARMY: () => ({ heroData: troops().heroes[2] }),
  CAMP_BIND_SUCESS: () => {
    const {
      troop,
      heroes: [heroData],
    } = troops();
    // Troop 101 and hero 1001, who are linked to each other.
    return { armyData: troop, heroData };
  },
  CAMP_SUPSKILL_SITE: () => ({ additionData: ['country', '2', '15'], idx: 0, armyData: troops().troop, pipeiNum: 100 }),
  CAMP_SUP_PROPTOTAL: () => ({ armyData: troops().troop, pipeiNum: 60 }),
  CAMP_SUP_TIPS: () => ({ armyData: troops().troop, talentRoot: 2, star: 1, addPerQua: 1.2 }),
  CAMP_SINGLE_PAGE: () => ({ armyData: troops().troop, talentRoot: 2, supID: 12006 }),
};
