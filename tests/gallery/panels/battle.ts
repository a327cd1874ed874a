/*
 * Supplies samples for the windows shown after a battle. battle() builds two teams, runs the real
 * simulation to its end and returns the BattleData, which the entries pass on as data. The two
 * victory windows also attach a server response, which is filled from that finished battle and so
 * has to come after it.
 */
import { BattleData } from '../../../src/battle/sim/BattleData';
import { BattleProcessControler } from '../../../src/battle/sim/BattleProcessControler';
import { BattleTemplate } from '../../../src/battle/sim/BattleTemplate';
import type { CampaignHeroAndArmyInfo, HeroBattleInfo } from '../../../src/battle/sim/types';
import { BattleType } from '../../../src/core/BattleType';
import { seeded } from '../../../src/core/seeded';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { firstSkills } from '../../../src/devtools/sandbox';
import { INBORN } from '../../../src/hero/heroes/rules';
import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { campaign, heroes } from './heroes';

const OWN_HEROES = [1001, 1006, 1016, 1023, 1002];
const ENEMIES = [1102, 1107, 1205, 1209, 1313];

/**
 * Strength scales only health and attack: strength 3 gives 12000 hp and 2100 atk, strength 1 gives
 * 4000 and 700. INBORN is spread first so that the values after it win.
 */
function unit(defId: number, skills: string[], strength: number): HeroBattleInfo {
  const hp = 4000 * strength;
  return {
    heroUid: String(defId),
    defId,
    lv: 20,
    star: 3,
    rank: 2,
    power: 9000,
    skill: Object.fromEntries(skills.map((skill) => [skill, 20])),
    props: { ...INBORN, atk: 700 * strength, def: 300, maxhp: hp, hp, spd: 100, atkspd: 1000 },
  };
}

/** Heroes with their troops. */
const team = (ids: number[], strength: number): CampaignHeroAndArmyInfo[] =>
  ids.map((id, place) => {
    // The non-null assertions here and on the next line rely on the ids above existing in the hero
    // table and on each hero's army2 existing in the army table.
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, id)!;
    const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, hero.army2)!;
    // The skill list is comma-separated with colon-separated parts, and only the part before the
    // first colon, the skill id, is kept. unit() then sets every skill to level 20.
    const heroSkills = firstSkills(hero.sk)
      .split(',')
      .map((skill) => skill.split(':')[0]);
    return {
      pos: place + 1,
      heroInfo: unit(id, heroSkills, strength),
      armyInfo: unit(troop.id, [String(troop.sk)], strength),
    };
  });

/** A finished campaign battle of the player. */
function battle(isVictory: boolean): BattleData {
  heroes();
  campaign();
  // A fixed seed yields the same 50 rolls, whole numbers from 0 to 9999, on every run, so the
  // simulated battle does not depend on Math.random.
  const random = seeded(1);
  const data = new BattleData({ isServer: true });
  BattleTemplate.initConfig();
  // The outcome is steered by strength alone: the side meant to win gets 3 and the other 1.
  // Nothing here forces the result, so changes to the hero lists or to unit() can alter it.
  data.data = {
    type: BattleType.COMBAT_TYPE_ZX,
    instId: 90400101,
    mapId: 1,
    rands: Array.from({ length: 50 }, () => Math.floor(10_000 * random())),
    atkInfos: team(OWN_HEROES, isVictory ? 3 : 1),
    defInfos: team(ENEMIES, isVictory ? 1 : 3),
    atkBaseArr: [{ playerUid: String(CharData.playerUid), isPlayer: 1 }],
    defBaseArr: [{}],
  };
  const controller = BattleProcessControler.createProcessCtrl();
  controller.init(data);
  // Runs the simulation through before returning, so that callers can read results such as
  // data.star.
  controller.jumpBattleToEnd();
  return data;
}

export const panels: PanelSamples = {
  BATTLE_WIN: () => {
    const data = battle(true);
    data.resultServer = Object.assign(decode('ProtoCampaign.CampaignBattleCallBackResp', new Uint8Array()), {
      type: data.type,
      instId: data.instId,
      star: data.star,
      level: CharData.lv,
      exp: 3000,
      dropStr: '3:10021:800,3:10002:4500,3:10003:1200,3:20080:3,3:70001:10',
    });
    return { data };
  },
  /** A victory in the arena, with a better rank and a single reward. */
  'BATTLE_WIN.arena': () => {
    // The type is switched only after the fight, which was simulated as COMBAT_TYPE_ZX. The
    // response below copies the new type, so both objects agree.
    const data = Object.assign(battle(true), { type: BattleType.COMBAT_TYPE_JJC });
    data.resultServer = Object.assign(decode('ProtoCampaign.CampaignBattleCallBackResp', new Uint8Array()), {
      type: data.type,
      star: data.star,
      params: '0:0:1240:1180',
      dropStr: '3:10002:4500',
    });
    return { data };
  },
  BATTLE_LOSE: () => ({ data: battle(false) }),
  BATTLE_DATA_STATS: () => ({ data: battle(true) }),
};
