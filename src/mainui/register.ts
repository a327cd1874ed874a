/*
 * Makes the main interface known to the rest of the program when the module is loaded. Four
 * classes go to `provide`, and six panels go to `addFirstPanels` with their window class,
 * resources and layer. The results of both calls are used below only as types, so the declarations
 * at the end follow these two lists.
 */
import type { GameEventType } from '../core/GameEventType';
import { provide } from '../core/features';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addFirstPanels } from '../ui/framework/addPanels';
import { ChatSimple } from './ChatSimple';
import { ComFunOpenParam } from './ComFunOpenParam';
import { ComFunOpenWindow } from './ComFunOpenWindow';
import { ComResShowFull } from './ComResShowFull';
import { ComWarnEffect } from './ComWarnEffect';
import { ComWarnEffectData } from './ComWarnEffectData';
import { FunctionIcon } from './FunctionIcon';
import { FunctionOpen } from './FunctionOpen';
import { FunctionOpenData } from './FunctionOpenData';
import { MainInterface } from './MainInterface';
import { MainUnderUI } from './MainUnderUI';
import { PlayerUplevel } from './PlayerUplevel';
import { PlayerUplevelData } from './PlayerUplevelData';

const { MAINUI, POPUPLAYER, TOPLAYER } = PanelManageLayer;
/**
 * Three panels share this one array, so a change to it in place would reach all of them.
 */
const HUD = ['Common', 'MainInterface'];

const classes = provide({ ChatSimple, FunctionIcon, MainInterface, MainUnderUI });

const panels = addFirstPanels(
  { name: Idx.MAIN_INTERFACE, _class: MainInterface, resName: HUD, parentID: MAINUI },
  { name: Idx.MAIN_RESSHOW, _class: ComResShowFull, resName: HUD, parentID: MAINUI },
  {
    name: Idx.COM_FUNOPEN_WINDOW,
    _class: ComFunOpenWindow,
    resName: HUD,
    parentID: POPUPLAYER,
    // A function, so that each call makes a new record instead of handing out one shared object.
    record: () => new ComFunOpenParam(),
  },
  {
    name: Idx.FUNCTION_OPEN,
    _class: FunctionOpen,
    resName: ['Common', 'FunctionOpen', 'UIAni'],
    parentID: POPUPLAYER,
    record: () => new FunctionOpenData(),
  },
  {
    name: Idx.PLAYER_UPLEVEL,
    _class: PlayerUplevel,
    resName: ['Common', 'PlayerUplevel', 'UIAni'],
    parentID: POPUPLAYER,
    record: () => new PlayerUplevelData(),
  },
  {
    name: Idx.COMMON_WARNEFFECT,
    _class: ComWarnEffect,
    resName: ['Common'],
    parentID: TOPLAYER,
    record: () => new ComWarnEffectData(),
  },
);

/**
 * Merges into interfaces of `core/features` and leaves nothing at run time. A class or panel added
 * above gets its type here without a further entry.
 */
declare module '../core/features' {
  interface EventData {
    [GameEventType.MAIN_INTERFACE_GROUP_VISIBLE]: [group: string, visible: boolean];
  }
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
