/*
 * Creates the basic player state that other panel samples build on: five heroes, a tactic and
 * campaign progress. Messages are decoded from empty bytes, given the fields that matter and
 * passed to the data classes. heroes() comes first wherever hero ids or hero objects are needed,
 * and tactic() calls it itself. The samples at the end combine these builders with the arguments
 * of each panel.
 */
import { BattleViewLogic } from '../../../src/battle/view/BattleViewLogic';
import { BattleType } from '../../../src/core/BattleType';
import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { HeroData } from '../../../src/hero/heroes/HeroData';
import { TacticalData } from '../../../src/hero/tactics/TacticalData';
import { decode } from '../../../src/proto/Proto';
import { WorldMapData } from '../../../src/worldmap/WorldMapData';
import type { PanelSamples } from '../panels';

/** Heroes of the player. One of them has not learned his last skills yet. */
export function heroes() {
  // Callers rely on this order: index 0 is 1001, index 1 is 1006 and index 2 is 1016, the hero
  // whose third and fourth skills stay at level 0.
  return [1001, 1006, 1016, 1023, 1002].map((id, i) => {
    const hero = decode('ProtoHero.HeroInfo', new Uint8Array());
    const level = i === 2 ? 0 : 20;
    HeroData.setHeroProp(
      Object.assign(hero, {
        heroUid: BigInt(id),
        defId: id,
        lv: 20,
        star: 4,
        rank: 2,
        sk1Lv: 20,
        sk2Lv: 20,
        sk3Lv: level,
        sk4Lv: level,
        power: 9000n + BigInt(id),
        heroAttack: [{ type: 1 + (i % 2), lv: 1 + (i % 2), num: 3 }],
      }),
    );
    return HeroData.getHeroById(id)!;
  });
}

/**
 * A function rather than a constant, so the heroes are stored when a panel is opened and not when
 * the module loads.
 */
const links = () => BattleViewLogic.getFallBuffList(heroes().map((heroData) => ({ heroData })));

/** A tactic (a formation with sites for heroes) with a hero on its first site and nobody on its second site. */
export function tactic() {
  const all = heroes();
  // The keys 1001 and 1002 are site ids, although 1001 is also the id of the hero placed there.
  // Uid 0 marks the empty site, whose message keeps its decoded defaults.
  const siteInfos = Object.fromEntries(
    [all[0].id, 0].map((uid, i) => [
      1001 + i,
      Object.assign(
        decode('ProtoTactical.HeroInfo', new Uint8Array()),
        uid ? { uid: BigInt(uid), id: uid, lv: 20, star: 4, rank: 2 } : {},
      ),
    ]),
  );
  const info = Object.assign(decode('ProtoTactical.TacticalInfo', new Uint8Array()), {
    tid: 1000,
    lv: 1,
    star: 1,
    exp: 60,
    siteInfos,
  });
  TacticalData.inst.init({ infos: [info] });
  return info;
}

/** The player has won four cities of the campaign and beaten three of their heroes. */
export function campaign(): void {
  // Cities 1 to 4 are passed, but heroes are beaten only in 1 to 3, so city 4 shows a win with its
  // hero still open. City 5 has neither.
  const cities = [1, 2, 3, 4, 5].map((cityId) => [
    cityId,
    Object.assign(decode('ProtoInstance.InstInfo', new Uint8Array()), {
      cityId,
      passValid: cityId < 5,
      passHeroValid: cityId < 4,
      freeTimes: cityId > 1 ? 2 : 1,
      baifangTimes: cityId,
    }),
  ]);
  WorldMapData.initData({ instInfoMap: Object.fromEntries(cities), instlose: 0 });
}

export const panels: PanelSamples = {
  HERO_TEAM_WND: () => {
    const ids = heroes().map((hero) => hero.id);
    // The 0 leaves the third place empty: '1001,1006,0,1016,1023,1002'.
    return {
      nFormationID: BattleType.COMBAT_TYPE_ZX,
      nEnemyPower: 62_000,
      strSpecifiedDefaultHero: [...ids.slice(0, 2), 0, ...ids.slice(2)].join(','),
    };
  },
  HERO_CAMP_UI: () => {
    heroes();
    return { selectFa: 1 };
  },
  'HERO_CAMP_UI.missing': () => {
    heroes();
    // 1007 is not among the ids that heroes() stores.
    return { selectID: 1007, back: true };
  },
  RECOMMEND_WND: () => {
    heroes();
    return {
      type: PanelManageIdx.HERO_TEAM_WND,
      aryHero: TemplateReader.getTemplateArray(TemplateReader.LINEUPRECOMMEND, {
        panelid: PanelManageIdx.HERO_TEAM_WND,
      }),
    };
  },
  HERO_TEAM_LINE_UP: () => ({ type: 0 }),
  HERO_TEAM_FILTER: () => ({ param: '500,400' }),
  HERO_TEAM_REBIRTH_WND: () => {
    const ids = heroes().map((hero) => hero.id);
    // The five heroes are split three and two. The first team is at 1 of 3 rebirths, the second at
    // its maximum.
    return {
      aryTeam: [
        { nTeamID: 1, nCityID: 1, aryHeroID: ids.slice(0, 3), nRebirthValue: 1, nMaxRebirthValue: 3 },
        { nTeamID: 2, nCityID: 1, aryHeroID: ids.slice(3), nRebirthValue: 3, nMaxRebirthValue: 3 },
      ],
    };
  },
  TACTICAL_DETAIL: () => {
    tactic();
    return { idx: 0, type: 1 };
  },
  TACTICAL_CARDCHANGE: () => {
    tactic();
    return { id: 1001 };
  },
  TACTICAL_CARDCHANGE_TIPS: () => {
    tactic();
    const [curHeroData, targetHero] = heroes();
    // 1002 matches the key of the site that tactic() left empty.
    TacticalData.inst.MapHero[targetHero.uid] = 1002;
    return { curId: 1001, curHeroData, targetHero };
  },
  TACTICAL_UPGRADE: () => {
    const _tData = tactic();
    TacticalData.inst.oldTacticalData = _tData;
    // The spread makes a new object, so oldTacticalData keeps level 1 and star 1 beside the new
    // level 2 and star 0.
    return { _tData: { ..._tData, lv: 2, star: 0 } };
  },
  TACTICAL_SKILL_PREVIEW: () => ({ _tData: tactic() }),
  COMMON_PROPERTY_S_INFO: () => {
    heroes();
    return { type: 'mPer', object: 'mfoodPer', strTitle: 'Food Production' };
  },
  HERO_FRAGMENT_DROP_TOTAL: () => {
    heroes();
    campaign();
  },
  HERO_LINK: () => ({ aryHero: links() }),
  HERO_TEAM_LINK_EFFECT: () => ({ aryHero: links() }),
  HERO_TEAM_LINK_EFFECT_ANI: () => ({ aryHero: links(), x: 60, y: 120 }),
  HERO_TEAM_UNION_INFO: () => ({
    aryHeroID: heroes()
      .slice(0, 3)
      .map((hero) => hero.id),
  }),
};
