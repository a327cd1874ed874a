import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleMountData } from '../sim/BattleMountData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleDataStatsPanelData } from './BattleDataStatsPanelData';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';

type Row = UiOf<'Battle/BattleDataStats.lst_L_item' | 'Battle/BattleDataStats.lst_R_item'>;

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT, UNIT_TYPE_WEAPON } = BattleConfig;
const SHOWN_SPECIAL_UNITS: readonly number[] = [UNIT_TYPE_MOUNT, UNIT_TYPE_WEAPON];
const HEROES = 0;
const SOLDIERS = 1;
const OTHERS = 2;
const OTHERS_NAME_TEXT = 104024;
const TAB_NAMES: readonly TextId[] = [Text.HEROES, Text.TROOPS, OTHERS_NAME_TEXT];
const BEASTS_CLOSED_TEXT = 104011;
const MOUNT_LEVEL_TEXT = 104013;
const WEAPON_NAME_TEXT = 301013;
const WEAPON_GROUND = 5;
const MIN_ROWS = 5;
const PERCENT_PER_MOUNT_STEP = 10;

/**
 * Window with the damage, healing and suffered damage of all units after a battle: a list for each side, and a tab for each
 * kind of units. `fill` lists the units of a tab, and `drawRow` draws one of them.
 */
export class BattleDataStatsPanel extends QF_Window<'Battle/BattleDataStats'> {
  private battle!: BattleData;
  private tab = HEROES;
  private sides: [BattleUnitData[], BattleUnitData[]] = [[], []];

  constructor() {
    super('Battle/BattleDataStats');
    const { view } = this;
    const tabs = view.getChild('list_data');
    tabs.itemRenderer = (index: number, tab: UiComponent) =>
      (tab.getChild('title').text = TemplateReader.getLanguageById(TAB_NAMES[index]));
    tabs.numItems = TAB_NAMES.length;
    tabs.on('clickitem', this, this.onTab);
    view.getChild('lst_L').itemRenderer = (index: number, row: Row) => this.drawRow(index, row, 0);
    view.getChild('lst_R').itemRenderer = (index: number, row: Row) => this.drawRow(index, row, 1);
  }

  /** Shows the heroes of both sides first. Other units have tabs of their own. */
  override onDisplay(record: BattleDataStatsPanelData): boolean {
    super.onDisplay(record);
    this.battle = record.data;
    this.tab = HEROES;
    const tabs = this.view.getChild('list_data');
    tabs.selectedIndex = HEROES;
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
    if (tab === SOLDIERS && !functions.IsOpen(FunctionManageIdx.HOME_CAMP)) {
      prompt(Text.TROOPS_OPEN_AT, functions.getOpenLV(FunctionManageIdx.HOME_CAMP));
      return false;
    }
    if (tab === OTHERS && !functions.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST)) {
      prompt(BEASTS_CLOSED_TEXT);
      return false;
    }
    return true;
  }

  /** Lists the units of the current tab: the player's side on the left, the enemy's on the right. */
  private fill(): void {
    const { battle, tab } = this;
    const unitsOf = (isAtt: boolean): BattleUnitData[] => {
      if (tab !== OTHERS) return [...battle.getUnitsByType(isAtt, tab === HEROES ? UNIT_TYPE_HERO : UNIT_TYPE_SOLDIER)];
      // Special units (mount, weapon, drum …) that are not in `SHOWN_SPECIAL_UNITS` have neither a name nor a picture.
      return battle.getBaseData(isAtt).specialUnitDataArr.filter(({ type }) => SHOWN_SPECIAL_UNITS.includes(type));
    };
    const isPlayerAttacker = !BattleViewConfig.REVERSE;
    const left = unitsOf(isPlayerAttacker);
    const right = unitsOf(!isPlayerAttacker);
    BattleViewLogic.battleDataStatistics(left, right);
    this.sides = [left, right];
    (['lst_L', 'lst_R'] as const).forEach((name, side) => {
      const list = this.view.getChild(name);
      list.numItems = Math.max(MIN_ROWS, this.sides[side].length);
      list.scrollPane?.scrollTop();
    });
  }

  /** Draws a unit of the left (`side` 0) or right list. Short lists are filled up with empty rows. */
  private drawRow(index: number, row: Row, side: 0 | 1): void {
    const unit = this.sides[side][index];
    // Each list has two backgrounds that alternate: pages 0 and 1 on the left, 2 and 3 on the right.
    row.setPage('c1_colorshow', side * 2 + (index % 2));
    const isFilled = !!unit;
    row.setPage('c_hid', isFilled);
    if (!unit) return;
    row.setPage('c1_mvp', unit.isMvp);
    row.getChild('img_mvp').visible = unit.isMvp;
    const shine = row.findChild('t_mvp') as UiMovieClip | null;
    if (shine) shine.playing = true;

    const isWeapon = unit.type === UNIT_TYPE_WEAPON;
    row.setPage('c_dif', isWeapon);
    if (isWeapon) {
      row.getChild('com_other').getChild('lod_bg').icon = ComSlot.ICON_BG[WEAPON_GROUND];
      row.getChild('com_other').getChild('loader_content').url = ResConfig.getIconTempleWeaponUrl(unit.defId);
    } else this.fillSlot(row.getChild('com_hero'), unit);
    row.getChild('text_name').text = isWeapon ? TemplateReader.getLanguageById(WEAPON_NAME_TEXT) : unit.name;
    row.getChild('text_lv').text = levelText(unit);
    drawStatistics(row, unit);
  }

  /** Shows the picture of a hero, a troop or a mount. */
  private fillSlot(slot: UiComponent, unit: BattleUnitData): void {
    if (unit.type === UNIT_TYPE_HERO)
      ComSlot.setComSlot(slot, `${ComSlot.HERO}:${unit.defId}:${unit.lv}`, false, unit.star, unit.potential).setOnClick(
        false,
      );
    else if (unit.type === UNIT_TYPE_SOLDIER)
      ComSlot.setComSlot(slot, `${ComSlot.ARMY}:${unit.defId}:${unit.lv}`, false, unit.star).setOnClick(false);
    else if (unit.type === UNIT_TYPE_MOUNT)
      ComSlot.setComSlot(slot, `${ComSlot.HORSE}:${unit.defId}:0`, false).setOnClick(false);
    else ComSlot.clear(slot);
  }
}

/** Shows the unit's damage, healing and suffered damage. The bars grow to its share of its side's total. */
function drawStatistics(row: Row, unit: BattleUnitData): void {
  const statistics = [
    [unit.totaldmg, unit.totalHurtPer],
    [unit.totalAddHpNum, unit.totalAddHpPer],
    [unit.totalSufferHurtNum, unit.totalSufferHurtPer],
  ];
  ([1, 2, 3] as const).forEach((number, i) => {
    const [value, percent] = statistics[i];
    row.getChild(`text_${number}`).text = String(Math.round(value));
    const bar = row.getChild(`bar_${number}`);
    Tween.clearAll(bar);
    bar.value = 0;
    const growMs = Math.ceil(10 * percent);
    Tween.to(bar, { value: percent }, growMs);
  });
}

/** The unit's level. A mount needs ten steps for each level, so its text also names the progress, such as "30%". */
function levelText(unit: BattleUnitData): string {
  if (unit.type !== UNIT_TYPE_MOUNT) return `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${unit.lv}`;
  const stepsDone = Math.max((unit as BattleMountData).mountLvId - 1, 0);
  const level = Math.floor(stepsDone / 10) + 1;
  const progress = `${Math.floor((stepsDone % 10) * PERCENT_PER_MOUNT_STEP)}%`;
  return TemplateReader.getLanguageById2(MOUNT_LEVEL_TEXT, level, progress);
}
