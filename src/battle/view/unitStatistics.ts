import { Text } from '../../core/texts';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleMountData } from '../sim/BattleMountData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';

// A unit's row in the statistics of a battle: its picture, level, damage, healing and suffered damage.

export type UnitRow = UiOf<'Battle/BattleDataStats.lst_L_item' | 'Battle/BattleDataStats.lst_R_item'>;

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT, UNIT_TYPE_WEAPON } = BattleConfig;
const MOUNT_LEVEL_TEXT = 104013;
const WEAPON_NAME_TEXT = 301013;
const WEAPON_GROUND = 5;
const PERCENT_PER_MOUNT_STEP = 10;

/** Draws a unit of the left (`side` 0) or right list. Short lists are filled up with empty rows. */
export function drawUnit(row: UnitRow, index: number, unit: BattleUnitData | undefined, side: 0 | 1): void {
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
  } else fillSlot(row.getChild('com_hero'), unit);
  row.getChild('text_name').text = isWeapon ? TemplateReader.getLanguageById(WEAPON_NAME_TEXT) : unit.name;
  row.getChild('text_lv').text = levelText(unit);
  drawStatistics(row, unit);
}

/** Shows the picture of a hero, a troop or a mount. */
function fillSlot(slot: UiComponent, unit: BattleUnitData): void {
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

/** Shows the unit's damage, healing and suffered damage. The bars grow to its share of its side's total. */
function drawStatistics(row: UnitRow, unit: BattleUnitData): void {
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
