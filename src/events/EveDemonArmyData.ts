import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { num } from '../core/num';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { VipData } from '../shop/vip/VipData';
import { ComRanking1Data } from '../ui/widgets/ComRanking1Data';
import { armyOfDay, prizesFor } from './demons/demonRules';

const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;
const FIGURES_SETTING = 921004;
const FIGURE_COUNT = 12;
/** Hour at which the army of the day appears. Until this hour, the army of the previous day remains. */
const FIRST_HOUR_OF_DAY = 5;
const MONDAY = 1;
const SUNDAY = 7;

/** Ids of random heroes for the picture of the battle. Each hero appears once before one is repeated. */
function randomFigures(): string[] {
  const shuffledHeroes = ComFunConfig.randArrayValue(
    splitList(TemplateReader.getGameConfig(FIGURES_SETTING)),
    FIGURE_COUNT,
  );
  return Array.from({ length: FIGURE_COUNT }, (_, i) => shuffledHeroes[i % shuffledHeroes.length]);
}

/** Day of the week, from Monday = 1 to 7, whose army is there now. */
function armyWeekday(): number {
  const now = CharData.time;
  const today = TimeUtil.getTimeDay2(now);
  const isYesterdaysArmy = TimeUtil.getTimeHours(now) < FIRST_HOUR_OF_DAY;
  if (!isYesterdaysArmy) return today;
  return today === MONDAY ? SUNDAY : today - 1;
}

/** The demon army of the day, which all players of the server fight together. */
export class EveDemonArmyData {
  private static _inst: EveDemonArmyData | null = null;

  static get inst(): EveDemonArmyData {
    return (EveDemonArmyData._inst ??= new EveDemonArmyData());
  }

  /** Damage by all players. The army is defeated at `sumHp`. */
  addUpDamage = 0;
  sumHp = 0;
  /** The player's highest damage in one battle. */
  maxDamage = 0;
  /** Ids of the claimed rewards, separated by commas. */
  receiveReward = '';
  /** Time from which the player can fight again, in seconds. */
  nextBattleTime = 0;
  /** Damage in the last battle, until the window has shown it. */
  Battledamage = 0;
  currDInvasionTM: RowOf<typeof TemplateReader.DRAGON_INVASION> | undefined;
  currDAtkRawardTMArr: RowOf<typeof TemplateReader.DRAGON_ATK_RAWARD>[] = [];
  RankingInfoMap = new Map<number, ComRanking1Data>();
  /** Heroes who fight beside the player in the picture. */
  readonly HeroAniIdArr = randomFigures();

  constructor() {
    this.setData();
  }

  receiveLogin(): void {}

  clearData(): void {
    this.addUpDamage = 0;
    this.sumHp = 0;
    this.maxDamage = 0;
    this.receiveReward = '';
    this.nextBattleTime = 0;
    this.Battledamage = 0;
    this.RankingInfoMap = new Map();
  }

  /** Number of attacks on the army that the player has left today. */
  get count(): number {
    return VipData.getBuyCount(TYPE) + VipData.getFreeValue(TYPE) - VipData.getChallengeCount(TYPE);
  }

  get minHp(): number {
    return this.sumHp - this.addUpDamage;
  }

  get maxHp(): number {
    return this.sumHp;
  }

  /**
   * Stores the state of the fight if `info` is given, and finds the army of the day and its rewards. Both depend on the
   * world level.
   */
  setData(info?: Reply<'ProtoWorldBoss_DemonArmyTrialInfoReq'>): void {
    if (info)
      Object.assign(this, {
        addUpDamage: num(info.addUpDamage),
        receiveReward: info.receiveReward,
        sumHp: num(info.sumHp),
        maxDamage: num(info.maxDamage),
        nextBattleTime: num(info.nextBattleTime) / 1000,
      });
    const { worldLv } = CharData;
    const weekday = armyWeekday();
    this.currDInvasionTM = armyOfDay(TemplateReader.getTemplateArray(TemplateReader.DRAGON_INVASION), weekday, worldLv);
    this.currDAtkRawardTMArr = prizesFor(TemplateReader.getTemplateArray(TemplateReader.DRAGON_ATK_RAWARD), worldLv);
  }

  setRankingData({ demonArmyRank }: Reply<'ProtoWorldBoss_DemonArmyTrialRankReq'>): void {
    for (const row of demonArmyRank) {
      const uid = num(row.playerUid);
      const entry = this.RankingInfoMap.get(uid) ?? new ComRanking1Data();
      this.RankingInfoMap.set(uid, entry.setRankingInfo({ ...copyOf(row), icon: String(row.icon) }));
    }
  }

  isTaken(id: number): boolean {
    return splitList(this.receiveReward).includes(String(id));
  }

  /** Whether the player has not attacked the army today, or can claim a reward for his damage. */
  isShowRedPoint(): boolean {
    if (!isOpen(FunctionManageIdx.EVE_DEMONARMY)) return false;
    const hasAttackedToday = VipData.getChallengeCount(TYPE) > 0;
    if (!hasAttackedToday) return true;
    return this.currDAtkRawardTMArr.some(({ id, damage }) => damage <= this.maxDamage && !this.isTaken(id));
  }
}
