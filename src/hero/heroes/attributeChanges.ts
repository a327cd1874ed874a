import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { changeText } from '../../player/props';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { PROPERTIES, SHARES } from './attributeNames';

type Values = Record<string, number>;

interface ChangeLine {
  des: string;
  /** 0 for a gain, 1 for a loss. */
  moveType: number;
}

/**
 * Lines of text for changed attributes, such as "Attack +5". With a `mode` other than 0 they show the new values, not the
 * differences. With `percentMode` 1 all values are percentages, otherwise only those of the attributes in `SHARES`.
 */
export function getAttributeChange(
  now: Values,
  before: Values,
  _power = 0,
  _oldPower = 0,
  mode = 0,
  percentMode = 0,
): ChangeLine[] {
  const showsDifferences = mode === 0;
  const areAllPercentages = percentMode === 1;
  const lines: ChangeLine[] = [];
  for (const [key, name] of PROPERTIES) {
    const newValue = now[key] ?? 0;
    const value = showsDifferences ? newValue - (before[key] ?? 0) : newValue;
    if (!value) continue;
    const isLoss = showsDifferences && value < 0;
    // `changeText` adds the sign.
    const amount = showsDifferences ? Math.abs(value) : value;
    const isPercentage = areAllPercentages || !!SHARES[key];
    const amountText = isPercentage ? `${(amount / 100).toFixed(1)}%` : ComFunConfig.frameValue(amount);
    lines.push({
      des: changeText(TemplateReader.getLanguageById(name), amountText, isLoss),
      moveType: isLoss ? 1 : 0,
    });
  }
  return lines.sort(sortType);
}

/** Sorts gains before losses. */
export function sortType(a: ChangeLine, b: ChangeLine): number {
  return a.moveType - b.moveType;
}

/**
 * Shows changed attributes as floating text if the hero window is open. The text appears at a fixed place of this window,
 * or in the middle of the screen while the war god's window covers it.
 */
export function getAttributeTips(
  now: Values | null | undefined,
  before: Values,
  power = 0,
  oldPower = 0,
  mode = 0,
  percentMode = 0,
): void {
  const { PanelManage } = ManageBasis;
  if (!now || !PanelManage.IsPanelShow(PanelManageIdx.HERO_CAMP_UI)) return;
  const aryItem = getAttributeChange(now, before, power, oldPower, mode, percentMode);
  if (!aryItem.length) return;
  const isCovered = PanelManage.IsPanelShow(PanelManageIdx.HERO_WUSHENG);
  const heroWindow = isCovered ? null : PanelManage.getPanelById(PanelManageIdx.HERO_CAMP_UI, false);
  const place = heroWindow?.m_comBase?.findChild('g_attr_pos');
  const { x, y } = place?.localToStage() ?? { x: stage.width / 2, y: stage.height / 2 + 100 };
  CommonLabelController.addController({ strConName: 'Com_FloatText', strTxName: 'up', mapParam: { aryItem }, x, y });
}
