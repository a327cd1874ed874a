import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { Messages } from '../../generated/proto/messages';
import { HeroData } from '../../hero/heroes/HeroData';
import { HeroTeam_Hero } from '../../hero/teams/HeroTeam_Hero';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { type ValourBox, boxesOf, batchCount, batchLimit } from './expeditionRules';

export const STATUS_AHEAD = 2;

export type ValourStage = Messages['ProtoCampaign.HeroExpeditionIn'];

export type HeroHealth = Messages['ProtoCampaign.DefenseHero'];

/** Remaining health of a hero and his soldiers together, in per cent. */
export const healthOf = ({ hp, soldierHp, soldierUid }: HeroHealth): number =>
  num(soldierUid) > 0 ? (soldierHp + hp) / 200 : hp / 100;

/**
 * The player's present expedition (run): the enemies of its stages (battles), how far he has come, and the wounds of
 * his heroes. A reset begins a new one.
 */
export class InstanceYXYZData {
  /** Index of the highest stage (battle) ever passed; -1 for none. */
  maxPass = -1;
  /** Resets used today. */
  resetCount = 0;
  /** 1 if the player has already swept stages (passed them without a battle) in this run, otherwise 0. */
  isBatch = 0;
  /** The stages with their enemies. */
  objDenguon: ValourStage[] = [];
  /** Indexes of the stages whose chest has been claimed. */
  rewards = new Set<number>();
  /** Index of the next stage to fight; the number of stages when all are passed. */
  curPro = 0;
  /** The player's heroes who have fought in this run, with their remaining health. */
  private arrHeroMsg: HeroHealth[] = [];

  /** Reads the state of the expedition that the server has sent. */
  init(reply: Reply<'ProtoCampaign_CampaignHeroExpeditionInfoReq'>): void {
    this.maxPass = reply.highPass;
    this.resetCount = reply.costTimes;
    this.isBatch = reply.isSweep;
    this.objDenguon = reply.heroExpeditionIn;
    this.rewards = new Set(splitList(reply.passReward).map(Number));
    this.arrHeroMsg = reply.attack;
    const nextStage = this.objDenguon.findIndex(({ status }) => status === STATUS_AHEAD);
    const areAllPassed = nextStage < 0;
    this.curPro = areAllPassed ? this.objDenguon.length : nextStage;
  }

  /** The next stage to fight; the last one when all are passed. */
  get curInfo(): ValourStage | undefined {
    return this.objDenguon[this.curPro] ?? this.objDenguon.at(-1);
  }

  get isAllPass(): boolean {
    return this.curPro >= this.objDenguon.length;
  }

  /** The chests by the number of the stage behind which they stand, from 1. */
  get boxRewards(): Map<number, ValourBox> {
    return boxesOf(TemplateReader.getGameConfig(Setting.VALOUR_BOXES));
  }

  /** The player's heroes with their remaining health. */
  initHeroHp(): HeroTeam_Hero[] {
    return Object.values(HeroData.getHero()).map((hero) => {
      const candidate = new HeroTeam_Hero(hero);
      const wounded = this.arrHeroMsg.find(({ heroUid }) => num(heroUid) === hero.uid);
      candidate.nHeroHpPer = wounded ? healthOf(wounded) : 100;
      return candidate;
    });
  }

  /** Whether the player has a hero who can still fight. */
  get isSurviveHero(): boolean {
    return this.initHeroHp().some(({ nHeroHpPer }) => nHeroHpPer > 0);
  }

  get resetsLeft(): number {
    return Math.max(0, numberSetting(Setting.VALOUR_RESETS) - this.resetCount);
  }

  isShowRedP(): boolean {
    return this.resetsLeft > 0;
  }

  /** Number of stages that one sweep can pass (without a battle) at the player's level. */
  get batchLimit(): number {
    return sweepLimit(TemplateReader.getGameConfig(Setting.VALOUR_SWEEPS));
  }

  /**
   * Whether stages can be swept (passed without a battle) in this run. With `runs` above 0: whether they can be swept
   * in a new run after a reset.
   */
  isCanBatch(runs = 0): boolean {
    const { getGameConfig } = TemplateReader;
    const firstStep = `${getGameConfig(Setting.VALOUR_SWEEPS_FROM)},${getGameConfig(Setting.VALOUR_STAGES_SWEPT)}`;
    const limit = sweepLimit(firstStep);
    if (runs) return batchCount(this.maxPass, limit, 0) > 0;
    return !this.isBatch && !this.isAllPass && batchCount(this.maxPass, limit, this.curPro) > 0;
  }
}

/**
 * Number of stages that one sweep can pass. `steps` is "level,stages|…". The VIP level counts instead if it allows
 * more.
 */
function sweepLimit(steps: string): number {
  const byVip = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv)?.yzBatch ?? 0;
  return batchLimit(steps, CharData.lv, byVip);
}
