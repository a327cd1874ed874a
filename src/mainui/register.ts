import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanelRecord } from '../core/panelRecords';
import { PanelManage } from '../ui/framework/PanelManage';
import type { PanelRow } from '../ui/framework/PanelRow';
import { ComFunOpenParam } from './ComFunOpenParam';
import { ComFunOpenWindow } from './ComFunOpenWindow';
import { ComResShowFull } from './ComResShowFull';
import { ComWarnEffect } from './ComWarnEffect';
import { ComWarnEffectData } from './ComWarnEffectData';
import { FunctionOpen } from './FunctionOpen';
import { FunctionOpenData } from './FunctionOpenData';
import { MainInterface } from './MainInterface';
import { PlayerUplevel } from './PlayerUplevel';
import { PlayerUplevelData } from './PlayerUplevelData';

const { MAINUI, POPUPLAYER, TOPLAYER } = PanelManageLayer;
const HUD = ['Common', 'MainInterface'];

const panel = (name: Idx, className: string, _class: unknown, resName: string[], parentID: PanelManageLayer): PanelRow =>
  ({ name, className, _class: _class as PanelRow['_class'], resName, parentID });

PanelManage.initPanelObject.push(
  panel(Idx.MAIN_INTERFACE, 'MainInterface', MainInterface, HUD, MAINUI),
  panel(Idx.MAIN_RESSHOW, 'ComResShowFull', ComResShowFull, HUD, MAINUI),
  panel(Idx.COM_FUNOPEN_WINDOW, 'ComFunOpenWindow', ComFunOpenWindow, HUD, POPUPLAYER),
  panel(Idx.FUNCTION_OPEN, 'FunctionOpen', FunctionOpen, ['Common', 'FunctionOpen', 'UIAni'], POPUPLAYER),
  panel(Idx.PLAYER_UPLEVEL, 'PlayerUplevel', PlayerUplevel, ['Common', 'PlayerUplevel', 'UIAni'], POPUPLAYER),
  panel(Idx.COMMON_WARNEFFECT, 'ComWarnEffect', ComWarnEffect, ['Common'], TOPLAYER),
);
addPanelRecord('ComFunOpenWindowParam', () => new ComFunOpenParam());
addPanelRecord('FunctionOpenData', () => new FunctionOpenData());
addPanelRecord('PlayerUplevelData', () => new PlayerUplevelData());
addPanelRecord('ComWarnEffectData', () => new ComWarnEffectData());
