import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';
import { ComponentBasis } from './ComponentBasis';
import type { PanelManage } from './PanelManage';

/** Fields that a link may not set: it can come from another player. */
const OWN_FIELDS = new Set([
  '__proto__',
  'constructor',
  'prototype',
  'cHandler',
  'isPanelBack',
  'isSceneBack',
  'isBack',
  'reset',
]);

/** A page closes with the panel that it is shown in, and is reopened with it. */
function panelOf(caller: ComponentBasis | null): ComponentBasis | null {
  for (let at: UiObject | null = caller; at; at = at.parent ?? at.holder)
    if (at instanceof ComponentBasis && at.panelID > 0) return at;
  return null;
}

/** "scene:panel" with parameters: changes the scene when it must and opens the panel. */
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
  const from = panelOf(caller);
  const callerId = from?.panelID ?? 0;
  /** The way back to where the caller was opened. */
  const isBelow = panel !== callerId && manager.IsPanelShow(panel);
  const open = () => {
    if (!panel) {
      SceneManage.getCurrSceneInst()?.jumpTo(pairs);
      return;
    }
    // A panel that the game does not have yet is told to be closed.
    if (!manager.getPanelData(panel)) return void openPanel(panel as PanelManageIdx);
    const record = manager.getPanelUIParam(panel)!;
    const fields = record as unknown as Record<string, unknown>;
    for (const [key, value] of pairs)
      if (!OWN_FIELDS.has(key) && typeof fields[key] !== 'function')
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
  // A place of the land cannot be seen below windows, nor what is looked for there. The way to another scene closes them itself, and
  // remembers them.
  const toLand = scene === SceneManage.CurrSceneID && (!panel || panel === PanelManageIdx.RMAP_SHOW_EXPLORE);
  if (flag('closeOthers') || toLand) manager.hideAllNoMainUI();
  else if (flag('close') || isBelow) from?.closeInterface();
  if (scene > 0 && scene !== SceneManage.CurrSceneID) SceneManage.changeScene(scene, false, Callback.of(null, open));
  else open();
}
