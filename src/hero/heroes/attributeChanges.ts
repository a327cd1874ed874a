import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { changeText } from '../../player/props';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { getLgIDbyNameText, PROPERTIES, SHARES } from './attributeNames';

type Values = Record<string, number>;

interface ChangeLine {
  des: string;
  /** 0 for a gain, 1 for a loss. */
  moveType: number;
}

/** Lines of text for changed attributes. With a `mode` other than 0 they show the new values, not the differences. */
export function getAttributeChange(
  now: Values,
  before: Values,
  _power = 0,
  _oldPower = 0,
  mode = 0,
  percentMode = 0,
): ChangeLine[] {
  const lines: ChangeLine[] = [];
  for (const [key, language] of PROPERTIES) {
    const value = mode === 0 ? (now[key] ?? 0) - (before[key] ?? 0) : (now[key] ?? 0);
    if (!value) continue;
    const amount = mode === 0 ? Math.abs(value) : value;
    const asPercent = percentMode === 1 || !!SHARES[key];
    const name = asPercent && percentMode !== 1 ? getLgIDbyNameText(key) : TemplateReader.getLanguageById(language);
    const isLoss = mode === 0 && value < 0;
    lines.push({
      des: changeText(name, asPercent ? `${(amount / 100).toFixed(1)}%` : ComFunConfig.frameValue(amount), isLoss),
      moveType: isLoss ? 1 : 0,
    });
  }
  return lines.sort(sortType);
}

/** Sorts gains before losses. */
export function sortType(a: ChangeLine, b: ChangeLine): number {
  return a.moveType - b.moveType;
}

/** Shows changed attributes as floating text if the hero window is open. */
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
  const anchor = PanelManage.IsPanelShow(PanelManageIdx.HERO_WUSHENG)
    ? null
    : PanelManage.getPanelById(PanelManageIdx.HERO_CAMP_UI, false)?.m_comBase?.findChild('g_attr_pos');
  const { x, y } = anchor?.localToStage() ?? { x: stage.width / 2, y: stage.height / 2 + 100 };
  CommonLabelController.addController({ strConName: 'Com_FloatText', strTxName: 'up', mapParam: { aryItem }, x, y });
}
