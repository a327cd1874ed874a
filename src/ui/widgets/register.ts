import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanelRecord } from '../../core/panelRecords';
import { PanelManage } from '../framework/PanelManage';
import { TweenEffect } from '../framework/TweenEffect';
import { BoxAniParam } from './BoxAniParam';
import { BoxViewInfoPopup } from './BoxViewInfoPopup';
import { BoxViewInfoPopupData } from './BoxViewInfoPopupData';
import { ComAchieve } from './ComAchieve';
import { ComAchieveParam } from './ComAchieveParam';
import { ComBoxAnimation } from './ComBoxAnimation';
import { ComNotice } from './ComNotice';
import { ComNoticeParam } from './ComNoticeParam';
import { ComPropPreview } from './ComPropPreview';
import { ComPropPreviewParamn } from './ComPropPreviewParamn';
import { ComSlot } from './ComSlot';
import { CommonBattleTeam } from './CommonBattleTeam';
import { CommonBattleTeamparam } from './CommonBattleTeamparam';
import { CommonBoxReview } from './CommonBoxReview';
import { CommonBoxReviewData } from './CommonBoxReviewData';
import { CommonBuyCount } from './CommonBuyCount';
import { CommonBuyCountParam } from './CommonBuyCountParam';
import { CommonRanking } from './CommonRanking';
import { CommonRankingParam } from './CommonRankingParam';
import { CommonTeamView } from './CommonTeamView';
import { CommonTeamViewData } from './CommonTeamViewData';
import { CommonWait } from './CommonWait';
import { CommonWaitParam } from './CommonWaitParam';
import { DescriptionWindow } from './DescriptionWindow';
import { DescriptionWindowData } from './DescriptionWindowData';
import { ItemAccessPopup } from './ItemAccessPopup';
import { ItemAccessPopupData } from './ItemAccessPopupData';
import { ItemViewInfoPopup } from './ItemViewInfoPopup';
import { ItemViewInfoPopupData } from './ItemViewInfoPopupData';
import { MessageBox } from './MessageBox';
import { MessageBoxData } from './MessageBoxData';
import { ObtainItemDialogData } from './ObtainItemDialogData';
import { ObtainItemSwapData } from './ObtainItemSwapData';
import { ObtainItem_Dialog } from './ObtainItem_Dialog';
import { ObtainItem_Swap } from './ObtainItem_Swap';
import { TextPrompt } from './TextPrompt';
import { TextPromptParam } from './TextPromptParam';

const { MSAGBOXLAYER, NOTICELAYER, POPUPLAYER, TOPLAYER } = PanelManageLayer;
PanelManage.initPanelObject.push(
  { name: PanelManageIdx.COMMON_ACHIEVE, className: 'ComAchieve', _class: ComAchieve, resName: ['Common'], parentID: NOTICELAYER },
  { name: PanelManageIdx.COMMON_BATTLE_TEAM, className: 'CommonBattleTeam', _class: CommonBattleTeam, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_BOXANIMATION, className: 'ComBoxAnimation', _class: ComBoxAnimation, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_BOXREVIEW, className: 'CommonBoxReview', _class: CommonBoxReview, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, className: 'BoxViewInfoPopup', _class: BoxViewInfoPopup, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_BUY_COUNT, className: 'CommonBuyCount', _class: CommonBuyCount, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_DESCRIPTIONWINDOW, className: 'DescriptionWindow', _class: DescriptionWindow, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, className: 'ItemAccessPopup', _class: ItemAccessPopup, resName: ['Item'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, className: 'ItemViewInfoPopup', _class: ItemViewInfoPopup, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_MESSAGEBOX, className: 'MessageBox', _class: MessageBox, resName: ['Common'], parentID: MSAGBOXLAYER },
  { name: PanelManageIdx.COMMON_NOTICE, className: 'ComNotice', _class: ComNotice, resName: ['Common'], parentID: NOTICELAYER },
  { name: PanelManageIdx.COMMON_OBTAIN_DIALOG, className: 'ObtainItem_Dialog', _class: ObtainItem_Dialog, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_OBTAIN_SWAP, className: 'ObtainItem_Swap', _class: ObtainItem_Swap, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_PROMPT_TEXT, className: 'TextPrompt', _class: TextPrompt, resName: ['Common'], parentID: NOTICELAYER },
  { name: PanelManageIdx.COMMON_PROP_PREVIEW, className: 'ComPropPreview', _class: ComPropPreview, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_RANKING, className: 'CommonRanking', _class: CommonRanking, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_TEAM_VIEW, className: 'CommonTeamView', _class: CommonTeamView, resName: ['Common'], parentID: POPUPLAYER },
  { name: PanelManageIdx.COMMON_WAIT, className: 'CommonWait', _class: CommonWait, resName: ['Common'], parentID: TOPLAYER },
);
addPanelRecord('ComAchieveParam', () => new ComAchieveParam());
addPanelRecord('CommonBattleTeamparam', () => new CommonBattleTeamparam());
addPanelRecord('BoxAniParam', () => new BoxAniParam());
addPanelRecord('CommonBoxReviewData', () => new CommonBoxReviewData());
addPanelRecord('BoxViewInfoPopupData', () => new BoxViewInfoPopupData());
addPanelRecord('CommonBuyCountParam', () => new CommonBuyCountParam());
addPanelRecord('DescriptionWindowData', () => new DescriptionWindowData());
addPanelRecord('ItemAccessPopupData', () => new ItemAccessPopupData());
addPanelRecord('ItemViewInfoPopupData', () => new ItemViewInfoPopupData());
addPanelRecord('MessageBoxData', () => new MessageBoxData());
addPanelRecord('ComNoticeParam', () => new ComNoticeParam());
addPanelRecord('ObtainItemDialogData', () => new ObtainItemDialogData());
addPanelRecord('ObtainItemSwapData', () => new ObtainItemSwapData());
addPanelRecord('TextPromptParam', () => new TextPromptParam());
addPanelRecord('ComPropPreviewParamn', () => new ComPropPreviewParamn());
addPanelRecord('CommonRankingParam', () => new CommonRankingParam());
addPanelRecord('CommonTeamViewData', () => new CommonTeamViewData());
addPanelRecord('CommonWaitParam', () => new CommonWaitParam());

TweenEffect.makeSlot = (entry) => ComSlot.create({ param: [entry] });
