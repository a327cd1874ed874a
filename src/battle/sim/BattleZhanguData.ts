/*
 * Initialises a special unit from campaign data, then uses its level as the id of a Zhangu table
 * row and copies three columns from it.
 */
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleTemplate } from './BattleTemplate';
import { SpecialUnitData } from './SpecialUnitData';
import type { CampaignBatBase, TableRow } from './types';

/** A side's war drum. */
export class BattleZhanguData extends SpecialUnitData {
  msLv = 0;
  zhanguTemp: TableRow<'Zhangu'> | undefined = undefined;
  spineact: string | number = '';
  prop = '';
  propani = '';

  initZhangu(battle: BattleData, info: CampaignBatBase, isAtt: boolean): void {
    this.initSpecial(battle, BattleConfig.UNIT_TYPE_ZHANGU, info, isAtt, 0);
    this.msLv = info.intMap?.msLv ?? 0;
    this.zhanguTemp = BattleTemplate.getTemplateById(BattleTemplate.TABLES.ZHANGU, this.lv);
    // Without a row for this level, the three fields below keep their earlier values, which are
    // empty strings on a new object.
    if (!this.zhanguTemp) return;
    this.spineact = this.zhanguTemp.spineact;
    this.prop = this.zhanguTemp.prop;
    this.propani = this.zhanguTemp.propani;
  }
}
