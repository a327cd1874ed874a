import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import type { CityCellData } from '../../worldmap/CityCellData';
import { DECLARED_FROM, Side, WarType } from '../../worldmap/cityRules';
import { isTruce } from '../../worldmap/isTruce';
import { SECONDS_NEAR_CITY } from '../../worldmap/npcAttackRules';
import { takesAutoGroups } from '../auto/cityRows';
import { PlayerGroupsData } from '../PlayerGroupsData';
import { type CityWarData, TutorialWar } from './CityWarData';
import { isCrusade } from './crusadeWar';
import { isAtWar, sideRefusal, standingOf } from './joining';

/** Pages of the controller `c_join` in the buttons that send groups. */
const USABLE = 1;
const UNUSABLE = 2;
/**
 * Pages of the controller `c_function`, by side. The same button withdraws groups before the war and revives fallen
 * groups during it.
 */
const REVIVE_PAGE = { [Side.ATTACK]: 2, [Side.DEFENCE]: 3 } as const;
const WITHDRAW_PAGE = { [Side.ATTACK]: 6, [Side.DEFENCE]: 7 } as const;

export type OneSide = Side.ATTACK | Side.DEFENCE;

/** Buttons for both sides, along the lower edge of the war scene. */
export class CityWarButtons {
  private readonly send;
  private readonly bringBack;
  private readonly assemble;

  constructor(private readonly ui: UiOf<'CityWar/CityWarScene.com_ui'>) {
    this.send = { [Side.ATTACK]: ui.getChild('btn_l'), [Side.DEFENCE]: ui.getChild('btn_r') };
    this.bringBack = { [Side.ATTACK]: ui.getChild('btn_withdrawl'), [Side.DEFENCE]: ui.getChild('btn_withdrawr') };
    this.assemble = { [Side.ATTACK]: ui.getChild('btn_assemblyL'), [Side.DEFENCE]: ui.getChild('btn_assemblyR') };
  }

  /** Whether the player can send groups to this side. */
  isUsable(side: OneSide): boolean {
    return this.send[side].getController('c_join').selectedIndex !== UNUSABLE;
  }

  revives(side: OneSide): boolean {
    return this.bringBack[side].getController('c_function').selectedIndex === REVIVE_PAGE[side];
  }

  refresh(war: CityWarData, city: CityCellData | null): void {
    const { ui } = this;
    const bottom = ui.getChild('gp_UIBottom');
    bottom.visible = war.guideState !== TutorialWar.RUNNING;
    if (!bottom.visible) return;
    const { myType } = war;
    const crusade = isCrusade(war);
    const isTruceNow = !war.guideState && !crusade && isTruce();
    /** Whether a rule forbids the player to join this side. A tap on the button of the side shows him the reason. */
    const isRefused = (side: OneSide) => !myType && !war.guideState && !!sideRefusal(side, city);
    const isBarred =
      !myType &&
      (war.warType === WarType.NPC
        ? Math.abs(war.timeLeft - TimeUtil.curStimeStamp) < SECONDS_NEAR_CITY
        : (city?.getMyAutoGropsNumber() ?? 0) > 0);
    const mayAttack = crusade
      ? myType === Side.ATTACK && !LegionData.getTfAwardState(city)
      : !isTruceNow && myType !== Side.DEFENCE && !isBarred && !isRefused(Side.ATTACK);
    const mayDefend = !crusade && !isTruceNow && myType !== Side.ATTACK && !isRefused(Side.DEFENCE);
    this.send[Side.ATTACK].setPage('c_join', mayAttack ? USABLE : UNUSABLE);
    this.send[Side.DEFENCE].setPage('c_join', mayDefend ? USABLE : UNUSABLE);
    ui.getChild('btn_recommendHero').visible = !war.guideState;

    const hasFallen = PlayerGroupsData.inst.getCityRebirthTeamValue(war.cityId) > 0;
    const fights = isAtWar(city);
    for (const side of [Side.ATTACK, Side.DEFENCE] as const) {
      const button = this.bringBack[side];
      button.visible = myType === side && (fights ? hasFallen : war.isMyWaitGroup(side === Side.ATTACK));
      button.setPage('c_function', (fights ? REVIVE_PAGE : WITHDRAW_PAGE)[side]);
    }
    ui.setPage('c_state', standingOf(war.cityId, city));
    this.refreshOthers(war, city);
  }

  private refreshOthers(war: CityWarData, city: CityCellData | null): void {
    const { ui } = this;
    const { cityId, myType, guideState } = war;
    const fights = isAtWar(city);
    const crusade = isCrusade(war);
    const mayCall = !guideState && LegionData.isHaveLegion() && LegionData.inst.factionJudge('assemble');
    const isDone = crusade && LegionData.getTfAwardState(city) > 0;
    this.assemble[Side.ATTACK].visible = mayCall && myType === Side.ATTACK && !isDone;
    this.assemble[Side.DEFENCE].visible = mayCall && myType === Side.DEFENCE;
    ui.getChild('btn_h').visible =
      !fights &&
      !guideState &&
      !crusade &&
      myType !== Side.ATTACK &&
      takesAutoGroups(cityId) &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO);
    const grade = city?.m_temCity?.cityType ?? 0;
    ui.getChild('btn_cityskill').visible =
      fights && !guideState && (crusade ? myType === Side.ATTACK : grade >= DECLARED_FROM);
    ui.getChild('btn_giveup').visible =
      crusade && LegionData.inst.factionJudge('Crusade') && LegionData.getTfState({ cityId }) === 1;
  }

  /** Highlights the button of the side on which the player's legion needs him. */
  highlightNeededSide(war: CityWarData): void {
    const { myType, warType } = war;
    const isLegionWar = warType !== WarType.NPC;
    const attacks =
      myType === Side.NONE
        ? isLegionWar && LegionData.isHaveLegion() && !!war.getSameLegion(LegionData.inst.m_nID, 0)
        : myType === Side.ATTACK && warType === WarType.LEGION && this.isUsable(Side.ATTACK);
    const mayHelp =
      !myType && !isLegionWar && LegionData.isHaveLegion() && !ManageBasis.CrossServerLogic?.isCrossService();
    this.send[Side.ATTACK].setPage('c_ani', attacks);
    this.send[Side.DEFENCE].setPage('c_ani', myType === Side.DEFENCE || mayHelp);
  }

  /**
   * Updates the buttons that call the legion. After a call they stay disabled for `ASSEMBLY_PAUSE` seconds and show the
   * remaining time.
   */
  refreshAssembly({ lastMassTime }: CityWarData): void {
    const secondsLeft = Math.floor(lastMassTime + numberSetting(Setting.ASSEMBLY_PAUSE) - TimeUtil.curStimeStamp);
    for (const button of Object.values(this.assemble)) {
      button.enabled = secondsLeft <= 0;
      button.title = secondsLeft > 0 ? TimeUtil.getTimeStr(secondsLeft, 'ms') : '';
    }
  }
}
