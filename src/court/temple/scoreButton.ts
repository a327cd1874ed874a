import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TempleData } from '../TempleData';
import { drawScoreSkill, scoreIcon, scoreName } from './lines';
import { UiButton } from '../../engine/ui/UiButton';

/** Pages of the controller `c_lock`. */
enum Lock {
  CLOSED,
  CAN_OPEN,
  OPEN,
}

/** Shows a musical score of the war drum with its stars, its skill and its lock. `number` is from 1. */
export function drawScoreButton(button: UiButton<'Temple/score_button'>, number: number): void {
  const score = TempleData.drumSpectrumDt?.dts[number - 1];
  button.visible = !!score && FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM_MUSIC);
  if (!score) return;
  button.setPage('c_lock', lockOf(score.index));
  button.getChild('com_star').setPage('c_star', score.star);
  drawScoreSkill(button.getChild('com_skill'), score, score.star);
  button.title = scoreName(score.index);
  button.getChild('lod').url = scoreIcon(score.index);
  button.showRedPoint(TempleData.checkSpectrumRedPoint(score.index));
}

function lockOf(score: number): Lock {
  if (TempleData.hasActSpectrum(score)) return Lock.OPEN;
  return TempleData.canSpectrumAct(score) ? Lock.CAN_OPEN : Lock.CLOSED;
}

/** Opens a musical score, or the window that unlocks it. `number` is from 1. */
export function openScore(number: number): void {
  const panel = TempleData.hasActSpectrum(number - 1)
    ? PanelManageIdx.TEMPLE_DRUMSPECTRUM
    : PanelManageIdx.TEMPLE_SPECTRUM_ACT;
  openPanel(panel, { tab: number }, thenGuideDone());
}
