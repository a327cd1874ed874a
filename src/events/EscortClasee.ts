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
  /** Factor for the rewards: higher if the player had more carts on the road, and lower after each raid. */
  readonly rewardRateNum: number;
  /** Factor for the rewards: 2 if the cart set off in the hours with double rewards, else 1. */
  readonly rewardRateTime: number;
  /** Both factors together. */
  readonly rewardRate: number;
  readonly createTime: number;
  /** When the cart arrives. */
  readonly estimateTime: number;
  /** When the player can unload the cart. */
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
