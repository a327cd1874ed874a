import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { Side } from '../../worldmap/cityRules';
import { CityWarLogic } from '../CityWarLogic';
import { ComCityWarGroup } from './ComCityWarGroup';
import { isForDefenders } from './joining';
import type { CityWarGroupsData } from './warRecords';

/** Window that describes a single group on the battlefield: its heroes, power, kills and fatigue. */
export class CityWarGroupInfo extends QF_Window<'CityWar/CityWarGroupInfo'> {
  constructor() {
    super('CityWar/CityWarGroupInfo');
  }

  override onDisplay(record: CityWarGroupsData): boolean {
    super.onDisplay(record);
    ComCityWarGroup.setData(this.view.getChild('com_group'), record.data.groupInfo1);
    return true;
  }
}

/** Window that describes two groups that fight each other. */
export class CityWarBattle extends QF_Window<'CityWar/CityWarBattle'> {
  constructor() {
    super('CityWar/CityWarBattle');
  }

  override onDisplay(record: CityWarGroupsData): boolean {
    super.onDisplay(record);
    const { groupInfo1, groupInfo2 = '' } = record.data;
    ComCityWarGroup.setData(this.view.getChild('com_group1'), groupInfo1);
    ComCityWarGroup.setData(this.view.getChild('com_group2'), groupInfo2, true);
    const { cityId = 0, myType = Side.NONE } = CityWarLogic.cityWarData ?? {};
    // The player's side is blue.
    this.view.setPage('c_turned', isForDefenders(myType, CityData.inst.getCityInfo(cityId)));
    return true;
  }
}
