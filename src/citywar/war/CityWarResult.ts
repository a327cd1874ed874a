import { ComFunConfig } from '../../core/ComFunConfig';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { NPC_LEGION, Side, WarType } from '../../worldmap/cityRules';
import { battlefieldPicture, TutorialWar } from './CityWarData';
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
const HELD_TEXT = 9900276;
const text = TemplateReader.getLanguageById2;

/** Outcome of a war for the player. The values are pages of the controller `c1`. */
enum Outcome {
  ATTACK_WON,
  ATTACK_LOST,
  DEFENCE_WON,
  DEFENCE_LOST,
  /** The player has only watched. */
  WATCHED,
}

/** How the city looks after the war. */
const CITY_LOOKS = {
  [Outcome.ATTACK_WON]: 'own',
  [Outcome.ATTACK_LOST]: 'enemy',
  [Outcome.DEFENCE_WON]: 'own',
  [Outcome.DEFENCE_LOST]: 'burning',
  [Outcome.WATCHED]: 'neutral',
} as const;

/** Enlargement of a city's picture by `cityType`. On the world map, small cities fill only half of their picture. */
const CITY_SCALES: Record<number, number> = { 1: 1.7, 2: 1.55, 3: 1.25, 4: 1.1, 5: 1, 11: 1.55, 21: 1.1 };

function outcomeOf(war: EndedWar | null, isCityTaken: boolean): Outcome {
  const isSimulated = war?.guideState === TutorialWar.RUNNING;
  if (!war?.myType || isSimulated) return Outcome.WATCHED;
  if (war.myType === Side.ATTACK) return isCityTaken ? Outcome.ATTACK_WON : Outcome.ATTACK_LOST;
  return isCityTaken ? Outcome.DEFENCE_LOST : Outcome.DEFENCE_WON;
}

/** Window with the result of a city war. */
export class CityWarResult extends QF_Window<'CityWar/CityWarResult'> {
  private cityId = 0;

  constructor() {
    super('CityWar/CityWarResult', { autoCenter: false, mode: 'full' });
    this.view.getChild('lod_point2').onClick(this, this.closeInterfaceAndRestore);
  }

  /** Shows who has won, the losses of both sides, and what the city brings to its new holder. */
  override onDisplay(record: CityWarResultData): boolean {
    super.onDisplay(record);
    const { result = 0, occupyId: holder = 0 } = record.data;
    const { view } = this;
    const { war } = record;
    this.cityId = war?.cityId ?? 0;
    this.showLosses(record.data);
    view.getChild('lod_field').url = war ? battlefieldPicture(war) : '';
    const isCityTaken = result > 0;
    // The window can open over any scene, so it names the city.
    const outcomeText = isCityTaken ? war?.cityName : war && text(HELD_TEXT, war.cityName);
    view.getChild('txt_resultd').text = outcomeText ?? '';
    QF_SoundManager.playOtherSound(isCityTaken ? CITY_TAKEN_SOUND : CITY_HELD_SOUND);
    const outcome = outcomeOf(war, isCityTaken);
    view.setPage('c1', outcome);
    this.showCity(outcome);
    if (war && isCityTaken) this.showHolder(war, holder);
    this.clearGains();
    const hasPlayerTakenCity = outcome === Outcome.ATTACK_WON;
    if (war && hasPlayerTakenCity) this.showGains(war, holder, record.cityLevel);
    guideDone();
    return true;
  }

  private showCity(outcome: Outcome): void {
    const picture = this.view.getChild('lod_city');
    picture.url = ResConfig.getCityIconByID(this.cityId, CITY_LOOKS[outcome]);
    const size = TemplateReader.getTemplateById(TemplateReader.CITY, this.cityId)?.cityType ?? 1;
    const scale = CITY_SCALES[size] ?? 1;
    picture.setScale(scale, scale);
  }

  /** The window is reused: removes the texts of the previous war. */
  private clearGains(): void {
    this.view.getChild('text_add').text = '';
    this.view.getChild('text_citylv_change').text = '';
  }

  private showGains(war: EndedWar, holder: number, levelBefore: number): void {
    const isHeldByPlayers = holder > NPC_LEGION;
    if (isHeldByPlayers) this.showBonus(war.cityBuff);
    this.showNewLevel(war, levelBefore);
  }

  /** Names the new holder of the city. `holder`: uid of his legion; 0 if the city belongs to nobody now. */
  private showHolder({ cityId, cityName, atkName }: EndedWar, holder: number): void {
    const legion = LegionData.getLegionSimpleInfo(holder);
    const outcome = this.view.getChild('txt_resultd');
    if (holder === NPC_LEGION) outcome.text = text(TAKEN_BY_NPCS_TEXT, cityName);
    else if (legion) outcome.text = text(TAKEN_TEXT, legion.strName, cityName);
    else if (CityData.isNormalCity(cityId)) outcome.text = holder ? cityName : text(FREED_TEXT, cityName);
    else outcome.text = text(CRUSADE_WON_TEXT, atkName, cityName);
  }

  /** Shows how many groups each side has lost, and how many it has left. */
  private showLosses(result: CityWarResultData['data']): void {
    const { atkCostNum = 0, atkLeftNum = 0, defCostNum = 0, defLeftNum = 0 } = result;
    const { view } = this;
    view.getChild('txt_atk_reduce').text = String(atkCostNum);
    view.getChild('txt_atk_rest').text = String(atkLeftNum);
    view.getChild('txt_def_reduce').text = String(defCostNum);
    view.getChild('txt_def_rest').text = String(defLeftNum);
  }

  /** Shows the bonus that the city gives to its new holder. `cityBuff`: "attribute_percent_number". */
  private showBonus(cityBuff: string): void {
    const [key, percent = 0, flat = 0] = ComFunConfig.StringToArray2(cityBuff);
    const attribute = key && TemplateReader.getPropertyToName(key);
    if (attribute)
      this.view.getChild('text_add').text = text(BONUS_TEXT, `${attribute} +${percent}%   ${attribute} +${flat}`);
  }

  /** Shows the level that a normal city gains when a legion takes it. */
  private showNewLevel({ cityId, cityName, warType }: EndedWar, levelBefore: number): void {
    const { view } = this;
    const city = CityData.isNormalCity(cityId) ? CityData.inst.getCityInfo(cityId) : null;
    const isHighestLevel = levelBefore === city?.m_temCity?.cityLvMax;
    if (!city || warType === WarType.NPC || isHighestLevel) return;
    view.getChild('text_citylv_change').text = text(LEVEL_CHANGE_TEXT, cityName, levelBefore, levelBefore + 1);
    view.playTransition('ani_text');
  }

  /** Also closes the scene of the ended war, unless the player has opened another war meanwhile. */
  override onHide(): void {
    super.onHide();
    guideDone();
    const { cityWarData: shownWar } = CityWarLogic;
    if (shownWar?.cityId !== this.cityId) return;
    // `end` is not set if the war was loaded again after its end. Such a war is over if its city is at peace.
    const isOver = shownWar.end || !isAtWar(CityData.inst.getCityInfo(this.cityId));
    if (isOver) ManageBasis.PanelManage.hidePanel(PanelManageIdx.CITY_WAR_DLG);
  }
}
