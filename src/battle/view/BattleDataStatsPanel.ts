import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleDataStatsPanelData } from './BattleDataStatsPanelData';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import { type UnitRow, drawUnit } from './unitStatistics';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT, UNIT_TYPE_WEAPON } = BattleConfig;
/** Other special units, such as the drum, have neither a name nor a picture. */
const SHOWN_SPECIAL_UNITS: readonly number[] = [UNIT_TYPE_MOUNT, UNIT_TYPE_WEAPON];

/** Tabs of the window. */
enum Tab {
  HEROES,
  TROOPS,
  /** Mounts and weapons. */
  OTHERS,
}

const OTHERS_NAME_TEXT = 104024;
const TAB_NAMES: readonly TextId[] = [Text.HEROES, Text.TROOPS, OTHERS_NAME_TEXT];
const BEASTS_CLOSED_TEXT = 104011;
const MIN_ROWS = 5;

/**
 * Window with the damage, healing and suffered damage of all units after a battle: a list for each side, and a tab for
 * each kind of units.
 */
export class BattleDataStatsPanel extends QF_Window<'Battle/BattleDataStats'> {
  private battle!: BattleData;
  private tab = Tab.HEROES;
  /** The units of the open tab: those of the player's side, and those of the enemy's. */
  private sides: [BattleUnitData[], BattleUnitData[]] = [[], []];

  constructor() {
    super('Battle/BattleDataStats');
    const { view } = this;
    const tabs = view.getChild('list_data');
    tabs.itemRenderer = (index: number, tab: UiComponent) =>
      (tab.getChild('title').text = TemplateReader.getLanguageById(TAB_NAMES[index]));
    tabs.numItems = TAB_NAMES.length;
    tabs.on('clickitem', this, this.onTab);
    view.getChild('lst_L').itemRenderer = (index: number, row: UnitRow) =>
      drawUnit(row, index, this.sides[0][index], 0);
    view.getChild('lst_R').itemRenderer = (index: number, row: UnitRow) =>
      drawUnit(row, index, this.sides[1][index], 1);
  }

  /** Shows the heroes of both sides first. Other units have tabs of their own. */
  override onDisplay(record: BattleDataStatsPanelData): boolean {
    super.onDisplay(record);
    this.battle = record.data;
    this.tab = Tab.HEROES;
    const tabs = this.view.getChild('list_data');
    tabs.selectedIndex = Tab.HEROES;
    const hasAttackerWon = this.battle.star > 0;
    const isPlayerDefender = BattleViewConfig.REVERSE;
    const isDefeat = hasAttackerWon === isPlayerDefender;
    this.view.setPage('c_result', isDefeat);
    this.fill();
    return true;
  }

  /** Opens the tab that the player has tapped. If it is locked, the previous one stays open. */
  private onTab(): void {
    const tabs = this.view.getChild('list_data');
    const chosenTab = tabs.selectedIndex;
    if (chosenTab === this.tab) return;
    if (!this.needUnlocked(chosenTab)) {
      tabs.selectedIndex = this.tab;
      return;
    }
    this.tab = chosenTab;
    this.fill();
  }

  /**
   * Returns false, with a message, if the player cannot open a tab yet. In some battle types (`lvcontrol` is 0), the
   * tabs of troops and beasts open only after he has unlocked troops and beasts.
   */
  private needUnlocked(tab: number): boolean {
    if (this.battle.lvcontrol !== 0) return true;
    const { inst: functions } = FunctionManage;
    if (tab === Tab.TROOPS && !functions.IsOpen(FunctionManageIdx.HOME_CAMP)) {
      prompt(Text.TROOPS_OPEN_AT, functions.getOpenLV(FunctionManageIdx.HOME_CAMP));
      return false;
    }
    if (tab === Tab.OTHERS && !functions.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST)) {
      prompt(BEASTS_CLOSED_TEXT);
      return false;
    }
    return true;
  }

  /** Lists the units of the current tab: the player's side on the left, the enemy's on the right. */
  private fill(): void {
    const { battle, tab } = this;
    const unitsOf = (isAtt: boolean): BattleUnitData[] => {
      if (tab !== Tab.OTHERS)
        return [...battle.getUnitsByType(isAtt, tab === Tab.HEROES ? UNIT_TYPE_HERO : UNIT_TYPE_SOLDIER)];
      return battle.getBaseData(isAtt).specialUnitDataArr.filter(({ type }) => SHOWN_SPECIAL_UNITS.includes(type));
    };
    const isPlayerAttacker = !BattleViewConfig.REVERSE;
    const left = unitsOf(isPlayerAttacker);
    const right = unitsOf(!isPlayerAttacker);
    // Computes each unit's share of all damage and healing, and moves the best unit to the front.
    BattleViewLogic.battleDataStatistics(left, right);
    this.sides = [left, right];
    (['lst_L', 'lst_R'] as const).forEach((name, side) => {
      const list = this.view.getChild(name);
      list.numItems = Math.max(MIN_ROWS, this.sides[side].length);
      list.scrollPane?.scrollTop();
    });
  }
}
