import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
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

interface Link {
  /** -1 is the current scene. */
  scene: number;
  /** 0 if the link leads to a place in the scene. */
  panel: number;
  parameters: ReadonlyMap<string, string>;
}

/**
 * Follows a link such as "4:507" to panel 507 in scene 4. A link such as "-1:507" stays in the current scene. In a link
 * such as "4:0", the scene itself shows the place that the parameters describe.
 *
 * `params` are for example "tab:3,close:1". Three of them control the link: `closeOthers:1` closes all windows,
 * `close:1` closes the panel that contains the link (`caller`), and `reopen:1` opens this panel again when the target
 * closes. All others become fields of the target's record.
 */
export function followLink(
  manager: PanelManage,
  target: string,
  params: string,
  caller: ComponentBasis | null,
  extra: unknown,
): void {
  const [scene = -1, panel = 0] = (target ?? '').split(':').map(Number);
  const parameters = new Map(Object.entries(ComFunConfig.PanelparamToObject(params)));
  const callerPanel = panelOf(caller);
  const opener = parameters.get('reopen') === '1' ? (callerPanel?.panelID ?? 0) : 0;
  closeBeforeJump(manager, { scene, panel, parameters }, callerPanel);
  const { SceneManage } = ManageBasis;
  const openTarget = () => {
    const isPlace = !panel;
    if (isPlace) SceneManage.getCurrSceneInst()?.jumpTo(parameters);
    else openLinkedPanel(manager, panel, parameters, { extra, opener });
  };
  const changesScene = scene > 0 && scene !== SceneManage.CurrSceneID;
  if (changesScene) SceneManage.changeScene(scene, false, Callback.of(null, openTarget));
  else openTarget();
}

/** Closes all windows, only the panel that contains the link, or nothing. */
function closeBeforeJump(
  manager: PanelManage,
  { scene, panel: targetPanel, parameters }: Link,
  callerPanel: ComponentBasis | null,
): void {
  const closesAll = parameters.get('closeOthers') === '1' || isPlaceOnCurrentMap(scene, targetPanel);
  if (closesAll) {
    manager.hideAllNoMainUI();
    return;
  }
  if (!callerPanel) return;
  // A target that is already open lies behind the panel that contains the link.
  const isTargetBehind = targetPanel !== callerPanel.panelID && manager.IsPanelShow(targetPanel);
  if (parameters.get('close') === '1' || isTargetBehind) callerPanel.closeInterface();
}

/** Whether a link leads to a place that is visible only without windows. */
function isPlaceOnCurrentMap(scene: number, panel: number): boolean {
  const isPlace = !panel || panel === PanelManageIdx.RMAP_SHOW_EXPLORE;
  // A change to another map closes the windows itself, and remembers them for the return.
  return isPlace && scene === ManageBasis.SceneManage.CurrSceneID;
}

/** Opens the panel to which a link leads. When that panel closes, the panel `opener` opens again, unless it is 0. */
function openLinkedPanel(
  manager: PanelManage,
  panel: number,
  parameters: ReadonlyMap<string, string>,
  { extra, opener }: { extra: unknown; opener: number },
): void {
  if (!manager.getPanelData(panel)) {
    // Shows a message, because the panel does not exist yet.
    openPanel(panel as PanelManageIdx);
    return;
  }
  const record = manager.getPanelUIParam(panel)!;
  setFields(record, parameters);
  if (extra !== null) record.ext = extra;
  const rememberOpener = (shown: ComponentBasis | null) => {
    if (shown && opener > 0) shown.hideHandlerId = opener;
  };
  manager.showPanel(panel, record, Callback.of(null, rememberOpener));
}

/** Copies a link's parameters into the record, except into protected fields and methods. */
function setFields(record: ComPublicData, parameters: ReadonlyMap<string, string>): void {
  const fields = record as unknown as Record<string, unknown>;
  for (const [name, value] of parameters) {
    if (PROTECTED_FIELDS.has(name) || typeof fields[name] === 'function') continue;
    fields[name] = typeof fields[name] === 'number' ? Number(value) : value;
  }
}
