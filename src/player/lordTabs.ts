import { Text, type TextId } from '../core/texts';
import { CharData } from './CharData';
import { EQUIP_RED_TYPE } from '../items/EQUIP_RED_TYPE';
import { EquipData } from '../items/EquipData';
import { MilitaryLogic } from './MilitaryLogic';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { ReputationLogic } from './ReputationLogic';
import { ResConfig } from '../core/ResConfig';
import { TempleArtifactLogic } from '../court/TempleArtifactLogic';
import { ALL_TACTICS, isShowRedP } from '../hero/tactics/tacticDots';

// The tabs of the window `Bag`: their red dots, help texts and looks.

/** Tabs that need special treatment, by their position in `TABS`. */
export enum SpecialTab {
  EQUIPMENT = 0,
  GOD_BEASTS = 3,
}

interface Tab {
  redDot: () => boolean;
  help: TextId;
  /** Some pages are drawn too large and are scaled down. */
  scale: number;
  /** Address of the window's background while the tab is open. */
  background: () => string;
}

const bag = () => ResConfig.BAGUI_BG;
const temple = () => ResConfig.SHENDIAN_BG;
const plain = () => ResConfig.getDialogBg();

/** The tabs, in the order of the rows of the table Lord. */
const TABS: Tab[] = [
  {
    redDot: () => EquipData.inst.getRedByRedType(EQUIP_RED_TYPE.RED_EQUIP_ENTER),
    help: Text.EQUIPMENT_HELP,
    scale: 1,
    background: bag,
  },
  {
    redDot: () => CharData.canActivityDrumpt() || CharData.drumRedPoint(),
    help: 9900114,
    scale: 0.84,
    background: temple,
  },
  {
    redDot: () => TempleArtifactLogic.redForCanUp() || TempleArtifactLogic.getAllRedePoint(),
    help: 9900140,
    scale: 0.84,
    background: temple,
  },
  { redDot: () => CharData.godBeastRedPoint(), help: 9900113, scale: 0.84, background: temple },
  {
    redDot: () => ReputationLogic.isShowRedDot() || PlayerHeadFrameLogic.inst.isShowRedDot(),
    help: 9900150,
    scale: 1,
    background: plain,
  },
  { redDot: () => MilitaryLogic.inst.isShowRedDot(), help: 9900185, scale: 1, background: plain },
  { redDot: () => isShowRedP(ALL_TACTICS), help: Text.TACTICS_HELP, scale: 1, background: plain },
];
const OTHER_TAB: Tab = { redDot: () => false, help: 0, scale: 0.84, background: plain };

export function tabAt(index: number): Tab {
  return TABS[index] ?? OTHER_TAB;
}
