import { ManageBasis } from '../../core/ManageBasis';
import { openWhenFree } from '../../core/openWhenFree';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';

/** Lets texts rise from a point of the screen and fade out, for example the gains of a new level. */
export function floatTexts(texts: readonly string[], { x, y }: { x: number; y: number }): void {
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'fadeIn',
    x,
    y,
    mapParam: { aryItem: texts.map((des) => ({ des, moveType: 0 })) },
  });
}

/** Windows in which the player finishes buildings and research himself. He sees the gains above them. */
const FINISHING_WINDOWS = [
  P.BUILD_UPLEVEL_DLG,
  P.BUILD_UPLEVEL_CD_WND,
  P.BUILDQUEUElST,
  P.TECH_DLG,
  P.TECH_UPLEVEL_WND,
];

/** Gains that wait until the player sees the city or a map again, and the place where they appear. */
const unseen = { gains: [] as string[], place: { x: 0, y: 0 } };

/**
 * Shows the gains of a finished building or research as floating text. If these are finished during a battle or behind
 * another window, their gains appear afterwards, all at once.
 */
export function showGains(gains: readonly string[], place: { x: number; y: number }): void {
  if (!gains.length) return;
  const isInFinishingWindow = FINISHING_WINDOWS.some((id) => ManageBasis.PanelManage.IsPanelShow(id));
  if (isInFinishingWindow) return floatTexts(gains, place);
  unseen.gains.push(...gains);
  unseen.place = place;
  openWhenFree('text', showUnseenGains);
}

const showUnseenGains = () => floatTexts(unseen.gains.splice(0), unseen.place);

/** Discards the gains that the player has not seen. */
export function forgetGains(): void {
  unseen.gains = [];
}
