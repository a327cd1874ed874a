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
import { isAtWar, isForDefenders, sideRefusal, standingOf } from './joining';
import { Party } from './lineRules';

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

/**
 * Buttons for both sides, along the lower edge of the war scene. `refresh` shows those that the player can use. Their taps
 * are handled by `CityWarOrders` and the scene, which ask with `isUsable` and `revives` what a button does now.
 */
export class CityWarButtons {
  // One button for each side: `send` sends groups, `bringBack` withdraws or revives them, `assemble` calls the legion.
  private readonly send;
  private readonly bringBack;
  private readonly assemble;

  constructor(private readonly ui: UiOf<'CityWar/CityWarScene.com_ui'>) {
    this.send = { [Side.ATTACK]: ui.getChild('btn_l'), [Side.DEFENCE]: ui.getChild('btn_r') };
    this.bringBack = { [Side.ATTACK]: ui.getChild('btn_withdrawl'), [Side.DEFENCE]: ui.getChild('btn_withdrawr') };
    this.assemble = { [Side.ATTACK]: ui.getChild('btn_assemblyL'), [Side.DEFENCE]: ui.getChild('btn_assemblyR') };
  }

  /** Whether the player can send groups to this side, according to the last `refresh`. */
  isUsable(side: OneSide): boolean {
    return this.send[side].getController('c_join').selectedIndex !== UNUSABLE;
  }

  /** Whether the button `bringBack` revives fallen groups, according to the last `refresh`. */
  revives(side: OneSide): boolean {
    return this.bringBack[side].getController('c_function').selectedIndex === REVIVE_PAGE[side];
  }

  /** Shows the buttons that the player can use in this phase of the war. */
  refresh(war: CityWarData, city: CityCellData | null): void {
    const { ui } = this;
    const { myType: ownSide } = war;
    const bottom = ui.getChild('gp_UIBottom');
    // In the tutorial, the player only watches after he has sent his group.
    bottom.visible = war.guideState !== TutorialWar.RUNNING;
    if (!bottom.visible) return;
    const isTutorial = !!war.guideState;
    const isFighting = isAtWar(city);
    // If the player's legion cannot take and keep the city, a text says why.
    ui.setPage('c_state', standingOf(war.cityId, city));

    // Buttons that send groups. A truce concerns neither the tutorial nor crusades.
    const isTruceNow = !isTutorial && !isCrusade(war) && isTruce();
    const canAttack = !isTruceNow && mayAttack(war, city);
    const canDefend = !isTruceNow && mayDefend(war, city);
    this.send[Side.ATTACK].setPage('c_join', canAttack ? USABLE : UNUSABLE);
    this.send[Side.DEFENCE].setPage('c_join', canDefend ? USABLE : UNUSABLE);
    // Only one of them is golden. If the player can choose, that is the button of the side shown in blue.
    const prefersDefence = canDefend && (!canAttack || isForDefenders(ownSide, city));
    this.send[Side.ATTACK].setPage('c_main', canAttack && !prefersDefence);
    this.send[Side.DEFENCE].setPage('c_main', prefersDefence);
    ui.getChild('btn_recommendHero').visible = !isTutorial;
    ui.getChild('btn_h').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.TROOPS_AUTO) && canWaitHere(war, city);

    // Buttons that withdraw waiting groups before the battle, and revive fallen ones during it.
    const hasFallenGroups = PlayerGroupsData.inst.getCityRebirthTeamValue(war.cityId) > 0;
    for (const side of [Side.ATTACK, Side.DEFENCE] as const) {
      const button = this.bringBack[side];
      const hasGroups = isFighting ? hasFallenGroups : war.isMyWaitGroup(side === Side.ATTACK);
      button.visible = ownSide === side && hasGroups;
      button.setPage('c_function', (isFighting ? REVIVE_PAGE : WITHDRAW_PAGE)[side]);
    }

    // Buttons of the legion: they call it to the player's side, use its skills, and give up its crusade.
    const mayCall = !isTutorial && LegionData.isHaveLegion() && LegionData.inst.factionJudge('assemble');
    const isCrusadeWon = isCrusade(war) && LegionData.getTfAwardState(city) > 0;
    this.assemble[Side.ATTACK].visible = mayCall && ownSide === Side.ATTACK && !isCrusadeWon;
    this.assemble[Side.DEFENCE].visible = mayCall && ownSide === Side.DEFENCE;
    ui.getChild('btn_cityskill').visible = allowsSkills(war, city);
    const isCrusadeRunning = isCrusade(war) && LegionData.getTfState({ cityId: war.cityId }) === 1;
    ui.getChild('btn_giveup').visible = isCrusadeRunning && LegionData.inst.factionJudge('Crusade');
  }

  /** Highlights the button of a side on which the player is needed. Called after `refresh`, because of `isUsable`. */
  highlightNeededSide(war: CityWarData): void {
    this.send[Side.ATTACK].setPage('c_ani', this.isNeededInAttack(war));
    this.send[Side.DEFENCE].setPage('c_ani', isNeededInDefence(war));
  }

  /** Whether the player's legion attacks, and he can send a group or a further one. */
  private isNeededInAttack(war: CityWarData): boolean {
    const { myType, warType } = war;
    if (myType === Side.ATTACK) return warType === WarType.LEGION && this.isUsable(Side.ATTACK);
    if (myType === Side.DEFENCE || warType === WarType.NPC) return false;
    return LegionData.isHaveLegion() && !!war.getSameLegion(LegionData.inst.m_nID, Party.ATTACK);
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

/** Whether the player can send groups with automatic orders. They wait in a city until a battle begins. */
function canWaitHere(war: CityWarData, city: CityCellData | null): boolean {
  const isAttacker = war.myType === Side.ATTACK;
  if (war.guideState || isAtWar(city) || isCrusade(war) || isAttacker) return false;
  return takesAutoGroups(war.cityId);
}

/** Whether legions can use skills now: in battles for large cities, and as the attackers of a crusade. */
function allowsSkills(war: CityWarData, city: CityCellData | null): boolean {
  if (!isAtWar(city) || war.guideState) return false;
  const isLargeCity = (city?.m_temCity?.cityType ?? 0) >= DECLARED_FROM;
  return isCrusade(war) ? war.myType === Side.ATTACK : isLargeCity;
}

/** Whether the player can send groups to the attackers. */
function mayAttack(war: CityWarData, city: CityCellData | null): boolean {
  const { myType, warType, timeLeft } = war;
  // In a crusade, there is a reward as soon as the player's legion has won.
  if (isCrusade(war)) return myType === Side.ATTACK && !LegionData.getTfAwardState(city);
  const hasJoined = !!myType;
  if (hasJoined) return myType !== Side.DEFENCE;
  // Nobody can attack while an NPC army is near. Otherwise, the player cannot if his groups with automatic orders wait here.
  const isBlocked =
    warType === WarType.NPC
      ? Math.abs(timeLeft - TimeUtil.curStimeStamp) < SECONDS_NEAR_CITY
      : (city?.getMyAutoGropsNumber() ?? 0) > 0;
  return !isBlocked && !isRefused(Side.ATTACK, war, city);
}

/** Whether the player can send groups to the defenders. A crusade has none. */
function mayDefend(war: CityWarData, city: CityCellData | null): boolean {
  if (isCrusade(war)) return false;
  const hasJoined = !!war.myType;
  return hasJoined ? war.myType !== Side.ATTACK : !isRefused(Side.DEFENCE, war, city);
}

/** Whether a rule forbids the player to join this side. A tap on the button of the side shows him the reason. */
function isRefused(side: OneSide, { guideState: isTutorial }: CityWarData, city: CityCellData | null): boolean {
  return !isTutorial && !!sideRefusal(side, city);
}

/** Whether the player defends the city, or may help to defend it against an NPC army. */
function isNeededInDefence({ myType, warType }: CityWarData): boolean {
  if (myType) return myType === Side.DEFENCE;
  // During a season, only the city's own legion defends it against an NPC army.
  const isSeason = !!ManageBasis.CrossServerLogic?.isCrossService();
  return warType === WarType.NPC && LegionData.isHaveLegion() && !isSeason;
}
