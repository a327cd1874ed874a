import { addHooks } from '../../core/features';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanelRecord } from '../../core/panelRecords';
import { ComponentBasis } from '../framework/ComponentBasis';
import { PanelManage } from '../framework/PanelManage';
import type { PanelRow } from '../framework/PanelRow';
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
import { MessageBoxData } from './MessageBoxData';
import { ObtainItem_Dialog } from './ObtainItem_Dialog';
import { ObtainItem_Swap } from './ObtainItem_Swap';
import { ObtainItemDialogData } from './ObtainItemDialogData';
import { ObtainItemSwapData2 } from './ObtainItemSwapData2';
import { ResShow } from './ResShow';
import { TextPrompt } from './TextPrompt';
import { TextPromptParam } from './TextPromptParam';

const { POPUPLAYER, NOTICELAYER, MSAGBOXLAYER, TOPLAYER } = PanelManageLayer;

const panel = (name: Idx, className: string, _class: unknown, parentID = POPUPLAYER, resName = ['Common']): PanelRow =>
  ({ name, className, _class: _class as PanelRow['_class'], resName, parentID });

PanelManage.initPanelObject.push(
  panel(Idx.COMMON_PROMPT_TEXT, 'TextPrompt', TextPrompt, TOPLAYER),
  panel(Idx.COMMON_MESSAGEBOX, 'MessageBox', MessageBox, MSAGBOXLAYER),
  panel(Idx.COMMON_WAIT, 'CommonWait', CommonWait, TOPLAYER),
  panel(Idx.COMMON_PROP_PREVIEW, 'ComPropPreview', ComPropPreview),
  panel(Idx.COMMON_OBTAIN_DIALOG, 'ObtainItem_Dialog', ObtainItem_Dialog, POPUPLAYER, ['Common', 'Head']),
  panel(Idx.COMMON_BOXANIMATION, 'ComBoxAnimation', ComBoxAnimation),
  panel(Idx.COMMON_BOXREVIEW, 'CommonBoxReview', CommonBoxReview),
  panel(Idx.COMMON_OBTAIN_SWAP, 'ObtainItem_Swap', ObtainItem_Swap),
  panel(Idx.COMMON_RANKING, 'CommonRanking', CommonRanking),
  panel(Idx.COMMON_BUY_COUNT, 'CommonBuyCount', CommonBuyCount),
  panel(Idx.COMMON_ITEM_VIEWINFOPOPUP, 'ItemViewInfoPopup', ItemViewInfoPopup),
  panel(Idx.COMMON_BOX_VIEWINFOPOPUP, 'BoxViewInfoPopup', BoxViewInfoPopup),
  panel(Idx.COMMON_ITEM_ACCESSPOPUP, 'ItemAccessPopup', ItemAccessPopup, POPUPLAYER, ['Common', 'Item']),
  panel(Idx.COMMON_BATTLE_TEAM, 'CommonBattleTeam', CommonBattleTeam),
  panel(Idx.COMMON_TEAM_VIEW, 'CommonTeamView', CommonTeamView),
  panel(Idx.COMMON_DESCRIPTIONWINDOW, 'DescriptionWindow', DescriptionWindow),
  panel(Idx.COMMON_NOTICE, 'ComNotice', ComNotice, NOTICELAYER),
  panel(Idx.COMMON_ACHIEVE, 'ComAchieve', ComAchieve, NOTICELAYER),
);

// Found by the panel's class name and an ending, whatever the record's own class is called.
for (const [name, make] of Object.entries({
  TextPromptParam: () => TextPromptParam.create(),
  MessageBoxData: () => MessageBoxData.create(),
  CommonWaitParam: () => new CommonWaitParam(),
  ComPropPreviewParam: () => new ComPropPreviewParamn(),
  ObtainItem_DialogData: () => new ObtainItemDialogData(),
  ComBoxAnimationParam: () => new BoxAniParam(),
  CommonBoxReviewData: () => new CommonBoxReviewData(),
  ObtainItem_SwapData: () => new ObtainItemSwapData2(),
  CommonRankingParam: () => new CommonRankingParam(),
  CommonBuyCountParam: () => new CommonBuyCountParam(),
  ItemViewInfoPopupData: () => new ItemViewInfoPopupData(),
  BoxViewInfoPopupData: () => new BoxViewInfoPopupData(),
  ItemAccessPopupData: () => new ItemAccessPopupData(),
  CommonBattleTeamParam: () => new CommonBattleTeamparam(),
  CommonTeamViewData: () => new CommonTeamViewData(),
  DescriptionWindowData: () => new DescriptionWindowData(),
  ComNoticeParam: () => new ComNoticeParam(),
  ComAchieveParam: () => new ComAchieveParam(),
})) addPanelRecord(name, make);

addHooks({ MessageBox, CommonWait });

ComponentBasis.makeResourceStrip = (id, place, owner) => new ResShow(id, place, owner);
TweenEffect.makeSlot = (entry) => ComSlot.create({ param: entry });
ManageBasis.afterSceneChange.push(() => CommonLabelController.clearData());
