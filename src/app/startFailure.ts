import { stage } from '../engine/Stage';
import { UiGraph } from '../engine/ui/UiGraph';
import { root } from '../engine/ui/UiRoot';
import { UiText } from '../engine/ui/UiText';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { startText, StartText } from './startText';

const BACKGROUND = '#10151c';

/**
 * Shows an error message when tables or UI packages could not be loaded. The message is drawn without tables and
 * packages, because they may be missing. A tap on the message restarts the game.
 */
export function showStartFailure(): void {
  const text = new UiText();
  text.name = 'start_failure';
  text.autoSize = 'none';
  text.setSize(stage.width, stage.height);
  text.align = 'center';
  text.valign = 'middle';
  text.fontSize = 28;
  text.text = startText(StartText.FAILED) || 'The game could not be loaded.\nPress here to try again.';
  text.onClick(QF_SdkProcess.inst, QF_SdkProcess.inst.RestartUpdate);
  // `ground` covers the login screen, which may already be open.
  const ground = root.addChild(new UiGraph());
  ground.setSize(stage.width, stage.height);
  ground.drawShape({ shape: 'rect', fill: BACKGROUND });
  root.addChild(text);
  QF_SdkProcess.inst.HideSplash();
}
