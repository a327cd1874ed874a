import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleTemplate } from './BattleTemplate';
import { SpecialUnitData } from './SpecialUnitData';
import type { CampaignBatBase } from './types';

/** A side's mount, a divine beast: it gathers morale and charges across the field. */
export class BattleMountData extends SpecialUnitData {
  mountLvId = 0;
  mountPosIndex: string[] = [];
  mountTimeOffset: string[] = [];
  mountSpd = 0;
  audio: string | number = '';
  /** 1: drawn from single frames. Otherwise drawn as a skeleton animation. */
  model = 0;

  /** Fills the mount from the side's entry in the setup and its row in the table of mounts. */
  initMount(battle: BattleData, info: CampaignBatBase, isAtt: boolean, point: [number, number]): void {
    this.initSpecial(battle, BattleConfig.UNIT_TYPE_MOUNT, info, isAtt, Number(info.idStr), point);
    this.mountLvId = info.intMap?.lvId ?? 0;
    const row = BattleTemplate.getTemplateById(BattleTemplate.TABLES.HORSE, this.defId);
    if (!row) return;
    this.mountPosIndex = String(row.posIndex).split(',');
    this.mountTimeOffset = String(row.timeOffset).split(',');
    this.mountSpd = Number(row.spd);
    this.audio = row.audio;
    this.model = Number(row.model);
  }
}
