import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { Callback } from '../../engine/Callback';
import type { ComponentBasis } from './ComponentBasis';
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

/** "key:value,key:value"; "^" stands for ":" inside a value. */
export function linkParameters(text: string): Map<string, string> {
  const pairs = new Map<string, string>();
  for (const pair of (text ?? '').split(',')) {
    const at = pair.indexOf(':');
    if (at > 0) pairs.set(pair.slice(0, at), pair.slice(at + 1).replaceAll('^', ':'));
  }
  return pairs;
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
  const pairs = linkParameters(params);
  const flag = (name: string) => pairs.get(name) === '1';
  const { SceneManage } = ManageBasis;
  const callerId = caller?.panelID ?? 0;
  const open = () => {
    if (!panel) {
      if (SceneManage.CurrSceneID === SceneType.WMAP) goToCity(manager, pairs);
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
  if (flag('closeOthers')) manager.hideAllNoMainUI();
  else if (flag('close')) caller?.closeInterface();
  if (scene > 0 && scene !== SceneManage.CurrSceneID) SceneManage.changeScene(scene, false, Callback.of(null, open));
  else open();
}

/** "city" names a city, or with -2 to -4 a way to choose one; "cityOrMAX" a city, or the last one that is open when it is not. */
function goToCity(manager: PanelManage, pairs: Map<string, string>): void {
  const most = pairs.get('cityOrMAX');
  const city = Number(pairs.get('city') ?? most ?? 0);
  if (city === -2) manager.WMapJumpType2();
  else if (city === -3) manager.WMapJumpType3();
  else if (city === -4) manager.WMapJumpType4();
  else if (city > 0)
    ManageBasis.WorldMap.MapMoveToCity(
      most ? Math.min(city, ManageBasis.classes.WorldMapData.getMaxCityClearanceId() + 1) : city,
      true,
    );
}
