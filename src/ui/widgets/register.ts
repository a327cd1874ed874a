/*
 * Connects the shared widgets to the rest of the program, mostly through side effects of being
 * loaded. It passes a table of panels to `addFirstPanels`, then gives framework and core classes
 * the functions through which they reach widgets: hooks, two factories and a callback for scene
 * changes. Importing `./messagesRegister` without a name runs that module as well. The closing
 * declaration exists only for the type checker and extends the event and panel types of
 * `core/features`, the latter from the same table, so that panels are described in one place.
 */
import type { GameEventType } from '../../core/GameEventType';
import { addHooks } from '../../core/features';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { ComponentBasis } from '../framework/ComponentBasis';
import { addFirstPanels } from '../framework/addPanels';
import { PopPanelLogic } from '../framework/PopPanelLogic';
import { TweenEffect } from '../framework/TweenEffect';
import { BoxAniParam } from './BoxAniParam';
import { BoxViewInfoPopup } from './BoxViewInfoPopup';
import { BoxViewInfoPopupData } from './BoxViewInfoPopupData';
import { ComAchieve } from './ComAchieve';
import { ComAchieveParam } from './ComAchieveParam';
import { ComBoxAnimation } from './ComBoxAnimation';
import { CommonBattleTeam } from './CommonBattleTeam';
import { CommonBattleTeamparam } from './CommonBattleTeamparam';
import { CommonBoxReview } from './CommonBoxReview';
import { CommonBoxReviewData } from './CommonBoxReviewData';
import { CommonBuyCount } from './CommonBuyCount';
import { CommonBuyCountParam } from './CommonBuyCountParam';
import { CommonLabelController } from './CommonLabelController';
import { CommonRanking } from './CommonRanking';
import { CommonRankingParam } from './CommonRankingParam';
import { CommonTeamView } from './CommonTeamView';
import { CommonTeamViewData } from './CommonTeamViewData';
import { CommonWait } from './CommonWait';
import { CommonWaitParam } from './CommonWaitParam';
import { ComNotice } from './ComNotice';
import { ComNoticeParam } from './ComNoticeParam';
import { ComPropPreview } from './ComPropPreview';
import { ComPropPreviewParamn } from './ComPropPreviewParamn';
import { ComSlot } from './ComSlot';
import { DescriptionWindow } from './DescriptionWindow';
import { DescriptionWindowData } from './DescriptionWindowData';
import { ItemAccessPopup } from './ItemAccessPopup';
import { ItemAccessPopupData } from './ItemAccessPopupData';
import { ItemViewInfoPopup } from './ItemViewInfoPopup';
import { ItemViewInfoPopupData } from './ItemViewInfoPopupData';
import { MessageBox } from './MessageBox';
import './messagesRegister';
import { ObtainItem_Dialog } from './ObtainItem_Dialog';
import { ObtainItem_Swap } from './ObtainItem_Swap';
import { ObtainItemDialogData } from './ObtainItemDialogData';
import { ObtainItemSwapData2 } from './ObtainItemSwapData2';
import { ResShow } from './ResShow';

/**
 * The layer decides where a panel is attached: the waiting panel goes to `TOPLAYER`, `ComNotice`
 * and `ComAchieve` go to `NOTICELAYER`, and the other panels here to `POPUPLAYER`.
 */
const { POPUPLAYER, NOTICELAYER, TOPLAYER } = PanelManageLayer;

/**
 * The result is kept for its type alone: `typeof panels` feeds `PanelTypes` at the end. The call
 * itself must still run, since it receives the table.
 */
const panels = addFirstPanels(
  {
    name: Idx.COMMON_WAIT,
    _class: CommonWait,
    resName: ['Common'],
    parentID: TOPLAYER,
    // `record` is a function and not a finished object, so loading this module creates no data,
    // and each call returns a new instance that shares no fields with an earlier one.
    record: () => new CommonWaitParam(),
  },
  {
    name: Idx.COMMON_PROP_PREVIEW,
    _class: ComPropPreview,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new ComPropPreviewParamn(),
  },
  {
    name: Idx.COMMON_OBTAIN_DIALOG,
    _class: ObtainItem_Dialog,
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    showsPrizes: 'inTurn',
    // `showRewards` opens this panel with an `ObtainItemDialogData` that it builds itself. It
    // assigns `item` last, so its filtered entries replace an `item` among the additional values.
    record: () => new ObtainItemDialogData(),
  },
  {
    name: Idx.COMMON_BOXANIMATION,
    _class: ComBoxAnimation,
    resName: ['Common'],
    parentID: POPUPLAYER,
    showsPrizes: 'last',
    record: () => new BoxAniParam(),
  },
  {
    name: Idx.COMMON_BOXREVIEW,
    _class: CommonBoxReview,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new CommonBoxReviewData(),
  },
  {
    name: Idx.COMMON_OBTAIN_SWAP,
    _class: ObtainItem_Swap,
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    showsPrizes: 'last',
    record: () => new ObtainItemSwapData2(),
  },
  {
    name: Idx.COMMON_RANKING,
    _class: CommonRanking,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new CommonRankingParam(),
  },
  {
    name: Idx.COMMON_BUY_COUNT,
    _class: CommonBuyCount,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new CommonBuyCountParam(),
  },
  {
    name: Idx.COMMON_ITEM_VIEWINFOPOPUP,
    _class: ItemViewInfoPopup,
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new ItemViewInfoPopupData(),
  },
  {
    name: Idx.COMMON_BOX_VIEWINFOPOPUP,
    _class: BoxViewInfoPopup,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new BoxViewInfoPopupData(),
  },
  {
    name: Idx.COMMON_ITEM_ACCESSPOPUP,
    _class: ItemAccessPopup,
    resName: ['Common', 'Item', 'Head'],
    parentID: POPUPLAYER,
    record: () => new ItemAccessPopupData(),
  },
  {
    name: Idx.COMMON_BATTLE_TEAM,
    _class: CommonBattleTeam,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new CommonBattleTeamparam(),
  },
  {
    name: Idx.COMMON_TEAM_VIEW,
    _class: CommonTeamView,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new CommonTeamViewData(),
  },
  {
    name: Idx.COMMON_DESCRIPTIONWINDOW,
    _class: DescriptionWindow,
    resName: ['Common'],
    parentID: POPUPLAYER,
    record: () => new DescriptionWindowData(),
  },
  {
    name: Idx.COMMON_NOTICE,
    _class: ComNotice,
    resName: ['Common'],
    parentID: NOTICELAYER,
    record: () => new ComNoticeParam(),
  },
  {
    name: Idx.COMMON_ACHIEVE,
    _class: ComAchieve,
    resName: ['Common'],
    parentID: NOTICELAYER,
    record: () => new ComAchieveParam(),
  },
);

// The first three hooks are the classes themselves. `PopPanelLogic` is wrapped in a function, so
// `inst` is read when the hook is called and not while this module loads.
addHooks({ CommonLabelController, CommonWait, MessageBox, PopPanelLogic: () => PopPanelLogic.inst });

ComponentBasis.makeResourceStrip = (id, place, owner) => new ResShow(id, place, owner);
// The entry is handed over as `param`, the single field of the options for `ComSlot.create`.
TweenEffect.makeSlot = (entry) => ComSlot.create({ param: entry });
// Added to a list, so other callbacks stay in place. The arrow function keeps `clearData` a call
// on its class, so `this` is right inside it.
ManageBasis.afterSceneChange.push(() => CommonLabelController.clearData());

/**
 * Interfaces of the same name merge with those in `core/features`. Nothing here remains at run
 * time, which is why a type import of `GameEventType` is enough.
 */
declare module '../../core/features' {
  // Each value is a tuple with the arguments of one event, in order.
  interface EventData {
    [GameEventType.ARENA_BATTLE]: [opponent: unknown];
    /**
     * The event carries one object with three fields, not three separate arguments.
     */
    [GameEventType.TOWER_BATTLE]: [place: { layer: number; position: number; type: number }];
    [GameEventType.PANEL_HIDE_READY]: [panel: ComponentBasis];
    [GameEventType.PANEL_HIDE_SUCCESS]: [panel: ComponentBasis];
    /** Ids of the closed panel and of the windows that were opened from it. */
    [GameEventType.PANEL_IS_OVER]: [panels: number[]];
    [GameEventType.PANEL_SHOW_SUCCESS]: [panel: ComponentBasis];
    [GameEventType.SKELETON_TEMPLET_COMPLETE]: [url: string];
  }
  // An interface can merge with the existing `PanelTypes`, which a type alias could not. A panel
  // added to the table above gets its type here without a second edit.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
