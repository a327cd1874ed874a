import { battleRands } from '../../battle/rules';
import { BattleData } from '../../battle/sim/BattleData';
import { BattleType } from '../../core/BattleType';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';

/**
 * Battle data for the defeat window after a challenge for a city office. The window bases its advice on the player's
 * first team, given by the uids of its heroes. The server has decided the fights, so the client has no real battle: the
 * window reads only the type and the attacker (`atk…`).
 */
export function lostBattle(cityId: number, firstTeam: number[]): BattleData {
  const playerUid = String(CharData.playerUid);
  const battle = new BattleData();
  battle.data = {
    type: BattleType.COMBAT_TYPE_OFFICER,
    instId: 0,
    mapId: 1,
    rands: battleRands(String(cityId)),
    atkInfos: firstTeam.flatMap(fighterOf),
    defInfos: [],
    atkBaseArr: [{ playerUid, isPlayer: 1 }],
    defBaseArr: [],
    mask: '',
    battleStr: '',
    limitif: 0,
    oriPlayer: playerUid,
  };
  return battle;
}

/** Battle data of the player's hero with this uid. The defeat window does not compare attributes, so they are all 1. */
function fighterOf(uid: number, index: number) {
  const hero = HeroData.getHeroByUid(uid);
  if (!hero) return [];
  const { id: defId, lv, star, rank, strength: power } = hero;
  const props = { atk: 1, def: 1, maxhp: 1, hp: 1 };
  return [{ pos: index + 1, heroInfo: { heroUid: String(uid), defId, lv, star, rank, power, props, skill: {} } }];
}
