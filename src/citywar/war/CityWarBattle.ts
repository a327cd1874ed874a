import { QF_Window } from '../../ui/framework/QF_Window';
import { ComCityWarGroup } from './ComCityWarGroup';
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
    // The second leader looks at the first one. A mirrored figure extends to the left of its position.
    const figure = this.view.getChild('com_group2').getChild('lod_figure');
    figure.x += figure.width * figure.scaleX;
    figure.setScale(-figure.scaleX, figure.scaleY);
  }

  override onDisplay(record: CityWarGroupsData): boolean {
    super.onDisplay(record);
    const { groupInfo1, groupInfo2 = '' } = record.data;
    ComCityWarGroup.setData(this.view.getChild('com_group1'), groupInfo1);
    ComCityWarGroup.setData(this.view.getChild('com_group2'), groupInfo2);
    return true;
  }
}
