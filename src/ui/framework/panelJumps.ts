import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';
import { ComponentBasis } from './ComponentBasis';
import type { PanelManage } from './PanelManage';

/** Fields that a link may not set, because the link can come from another player. */
const PROTECTED_FIELDS = new Set([
  '__proto__',
  'constructor',
  'prototype',
  'cHandler',
  'isPanelBack',
  'isSceneBack',
  'isBack',
  'reset',
]);

/**
 * The panel that contains the page `caller`, or `caller` itself if it is a panel. This panel is closed and reopened by
 * links.
 */
function panelOf(caller: ComponentBasis | null): ComponentBasis | null {
  for (let at: UiObject | null = caller; at; at = at.parent ?? at.holder)
    if (at instanceof ComponentBasis && at.panelID > 0) return at;
  return null;
}

/** Follows a link "scene:panel" with parameters: changes the scene if necessary and opens the panel. */
export function followLink(
  manager: PanelManage,
  target: string,
  params: string,
  caller: ComponentBasis | null,
  extra: unknown,
): void {
  const [scene = -1, panel = 0] = (target ?? '').split(':').map(Number);
  const pairs = new Map(Object.entries(ComFunConfig.PanelparamToObject(params)));
  const flag = (name: string) => pairs.get(name) === '1';
  const { SceneManage } = ManageBasis;
  const callerPanel = panelOf(caller);
  const callerId = callerPanel?.panelID ?? 0;
  /**
   * Whether the target panel is already open below the caller's panel. The player then goes back to the target, and the
   * caller's panel closes.
   */
  const isTargetBelow = panel !== callerId && manager.IsPanelShow(panel);
  const open = () => {
    if (!panel) {
      SceneManage.getCurrSceneInst()?.jumpTo(pairs);
      return;
    }
    // `openPanel` shows a message for panels that do not exist yet.
    if (!manager.getPanelData(panel)) return void openPanel(panel as PanelManageIdx);
    const record = manager.getPanelUIParam(panel)!;
    const fields = record as unknown as Record<string, unknown>;
    for (const [key, value] of pairs)
      if (!PROTECTED_FIELDS.has(key) && typeof fields[key] !== 'function')
        fields[key] = typeof fields[key] === 'number' ? Number(value) : value;
    if (extra !== null) record.ext = extra;
    manager.showPanel(
      panel,
      record,
      Callback.of(null, (shown: ComponentBasis | null) => {
        if (shown && flag('reopen') && callerId > 0) shown.hideHandlerId = callerId;
      }),
    );
  };
  // Close all windows when the link leads to a place on the current map, because they would cover it. A scene change
  // closes the windows itself and remembers them for the return.
  const leadsToCurrentMap = scene === SceneManage.CurrSceneID && (!panel || panel === PanelManageIdx.RMAP_SHOW_EXPLORE);
  if (flag('closeOthers') || leadsToCurrentMap) manager.hideAllNoMainUI();
  else if (flag('close') || isTargetBelow) callerPanel?.closeInterface();
  if (scene > 0 && scene !== SceneManage.CurrSceneID) SceneManage.changeScene(scene, false, Callback.of(null, open));
  else open();
}
