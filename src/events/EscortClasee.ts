import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';
import { cargo } from './escortRules';

/** A cart on the road, or one that has arrived and waits to be unloaded. Times are server time in seconds. */
export class EscortClasee {
  readonly escortUid: number;
  readonly playerUid: number;
  readonly playerName: string;
  readonly factionUid: number;
  readonly escortQuality: number;
  /** How many times the cart was raided. */
  readonly kidnapEscortNum: number;
  /** Key of the march that moves the cart on the map. */
  readonly ownHeroIdsStr: string;
  readonly power: number;
  readonly rewardRateNum: number;
  readonly rewardRateTime: number;
  readonly rewardRate: number;
  readonly createTime: number;
  readonly estimateTime: number;
  readonly rewardTime: number;
  readonly rewardStr: string;

  constructor(record: Messages['ProtoEscort.EscortMarchInfo']) {
    this.escortUid = num(record.escortUid);
    this.playerUid = num(record.playerUid);
    this.playerName = record.playerName;
    this.factionUid = num(record.factionUid);
    this.escortQuality = record.escortQuality;
    this.kidnapEscortNum = record.kidnapEscortNum;
    this.ownHeroIdsStr = record.ownHeroIdsStr;
    this.power = num(record.power);
    this.rewardRateNum = record.rewardRate;
    this.rewardRateTime = record.timeRewardRate;
    this.rewardRate = record.rewardRate * record.timeRewardRate;
    this.createTime = num(record.createTime) / 1000;
    this.estimateTime = num(record.estimateTime) / 1000;
    this.rewardTime = num(record.rewardTime) / 1000;
    const reward = TemplateReader.getTemplateById(TemplateReader.EXPRESS, this.escortQuality)?.reward1 ?? '';
    this.rewardStr = cargo([reward, record.rewardStr], this.rewardRate);
  }
}
