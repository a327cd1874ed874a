import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { QF_Window } from '../ui/framework/QF_Window';
import { CityData } from '../worldmap/CityData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';

const POWER_TEXT = 601207;
const CITIES_TEXT = 601208;
const CITY_GRADES = [1, 2, 3, 4];

/** Welcomes a new member, who must tick that he has read the legion's notice before he can close the window. */
export class LegionJoinTip extends QF_Window<'Legion/com_benefit'> {
  constructor() {
    super('Legion/com_benefit');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getLegionBg();
    this.setMaskClick(false);
    const closeButton = this.m_comWindow?.findChild('btn_close');
    if (closeButton) closeButton.visible = false;
    view.getChild('btn_check').onClick(this, () => {
      view.getChild('btn_ok').enabled = view.getChild('btn_check').selected;
    });
    view.getChild('btn_ok').onClick(this, () => {
      LegionData.inst.m_nPopJoinTip = 1;
      LegionLogic.sendCloseJoinInfo();
      this.closeInterface();
    });
  }

  /** Shows the legion's power, which is `record.tab`, its number of cities and its notice. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const { tab: power } = record;
    const cityCount = CITY_GRADES.reduce((sum, grade) => sum + CityData.getHaveCityValue(grade), 0);
    view.getChild('text_power').text = TemplateReader.getLanguageById2(POWER_TEXT, ComFunConfig.frameValue2(power));
    view.getChild('text_collect').text = TemplateReader.getLanguageById2(CITIES_TEXT, cityCount);
    view.getChild('text_describe').text = LegionData.inst.m_strNotice;
    // The player can close the window only after ticking that he has read the notice.
    view.getChild('btn_check').selected = view.getChild('btn_ok').enabled = false;
    GameEventManager.on(GameEventType.LEGION_EXIT, this, this.closeInterface);
    return true;
  }

  override onHide(): void {
    super.onHide();
    LegionLogic.popRecruitTip();
  }
}
