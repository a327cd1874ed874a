import { ComFunConfig } from '../../core/ComFunConfig';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { NPC_LEGION, Side, WarType } from '../../worldmap/cityRules';
import { TutorialWar } from './CityWarData';
import { CityWarLogic } from '../CityWarLogic';
import { isAtWar } from './joining';
import type { CityWarResultData, EndedWar } from './warRecords';

const CITY_TAKEN_SOUND = 126;
const CITY_HELD_SOUND = 127;
const TAKEN_TEXT = 106096;
const BONUS_TEXT = 106097;
const FREED_TEXT = 503153;
const TAKEN_BY_NPCS_TEXT = 501143;
const CRUSADE_WON_TEXT = 601834;
const LEVEL_CHANGE_TEXT = 601923;
const text = TemplateReader.getLanguageById2;

/** Page of the result: 0 attack won, 1 attack lost, 2 defence won, 3 defence lost, 4 the player took no part. */
function pageOf(war: EndedWar | null, taken: boolean): number {
  if (!war?.myType || war.guideState === TutorialWar.RUNNING) return 4;
  return war.myType === Side.ATTACK ? (taken ? 0 : 1) : taken ? 3 : 2;
}

/** Window with the result of a city war. */
export class CityWarResult extends QF_Window<'CityWar/CityWarResult'> {
  private cityId = 0;

  constructor() {
    super('CityWar/CityWarResult', { autoCenter: false, mode: 'full' });
    this.view.getChild('lod_point2').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record: CityWarResultData): boolean {
    super.onDisplay(record);
    const { result = 0, atkCostNum = 0, atkLeftNum = 0, defCostNum = 0, defLeftNum = 0, occupyId = 0 } = record.data;
    const { view } = this;
    const { war } = record;
    this.cityId = war?.cityId ?? 0;
    view.getChild('txt_atk_reduce').text = String(atkCostNum);
    view.getChild('txt_atk_rest').text = String(atkLeftNum);
    view.getChild('txt_def_reduce').text = String(defCostNum);
    view.getChild('txt_def_rest').text = String(defLeftNum);
    for (const name of ['text_add', 'text_citylv_change'] as const) view.getChild(name).text = '';
    // The window can open over any scene, so it names the city.
    view.getChild('txt_resultd').text = war?.cityName ?? '';
    QF_SoundManager.playOtherSound(result === 1 ? CITY_TAKEN_SOUND : CITY_HELD_SOUND);
    const page = pageOf(war, result > 0);
    view.setPage('c1', page);
    if (war && result) this.showHolder(war, occupyId);
    if (war && !page) this.showGain(war, record.cityLevel, occupyId);
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    return true;
  }

  /** Names the new holder of the city. */
  private showHolder({ cityId, cityName, atkName }: EndedWar, holder: number): void {
    const legion = LegionData.getLegionSimpleInfo(holder);
    const outcome = this.view.getChild('txt_resultd');
    if (holder === NPC_LEGION) outcome.text = text(TAKEN_BY_NPCS_TEXT, cityName);
    else if (legion) outcome.text = text(TAKEN_TEXT, legion.strName, cityName);
    else if (CityData.isNormalCity(cityId)) outcome.text = holder ? cityName : text(FREED_TEXT, cityName);
    else outcome.text = text(CRUSADE_WON_TEXT, atkName, cityName);
  }

  private showGain({ cityId, cityName, cityBuff, warType }: EndedWar, level: number, holder: number): void {
    const { view } = this;
    const [key, percent = 0, flat = 0] = ComFunConfig.StringToArray2(cityBuff);
    const name = key && TemplateReader.getPropertyToName(key);
    if (name && holder > NPC_LEGION)
      view.getChild('text_add').text = text(BONUS_TEXT, `${name} +${percent}%   ${name} +${flat}`);

    const city = CityData.isNormalCity(cityId) ? CityData.inst.getCityInfo(cityId) : null;
    if (!city || warType === WarType.NPC || level === city.m_temCity?.cityLvMax) return;
    view.getChild('text_citylv_change').text = text(LEVEL_CHANGE_TEXT, cityName, level, level + 1);
    view.playTransition('ani_text');
  }

  /** Also closes the scene of the ended war, unless the player has opened another war meanwhile. */
  override onHide(): void {
    super.onHide();
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    const { cityWarData: shown } = CityWarLogic;
    // `end` is not set if the war was loaded again after its end. Such a war is over if its city is at peace.
    if (shown?.cityId === this.cityId && (shown.end || !isAtWar(CityData.inst.getCityInfo(this.cityId))))
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.CITY_WAR_DLG);
  }
}
