import type { BattleDataStatsPanelData } from '../battle/view/BattleDataStatsPanelData';
import type { BattleHeroShowData } from '../battle/view/BattleHeroShowData';
import type { BattleLosePanelData } from '../battle/view/BattleLosePanelData';
import type { BattleWinPanelData } from '../battle/view/BattleWinPanelData';
import type { TimeAxisInfoData } from '../events/TimeAxisInfoData';
import type { CommonHeroShowParam } from '../hero/CommonHeroShowParam';
import type { HeroTeamLineUpParam } from '../hero/HeroTeamLineUpParam';
import type { HeroTeamLinkEffectParam } from '../hero/HeroTeamLinkEffectParam';
import type { HeroTeamParam } from '../hero/HeroTeamParam';
import type { HeroTeamRebirthData } from '../hero/HeroTeamRebirthData';
import type { RecommendData } from '../hero/RecommendData';
import type { HeroShareUIData } from '../hero/panels/detail/detailRecords';
import type { HeroFatePopupData, HeroFateUpgradeData } from '../hero/panels/detail/fateRecords';
import type { HeroPropDetailData } from '../hero/panels/detail/HeroPropDetailData';
import type {
  HeroSkChangeParam,
  HeroSkChangeUpgradeParam,
  HeroSkillTipsData,
  HeroUpBothSkillData,
  HeroUpSkillData,
} from '../hero/panels/detail/skillRecords';
import type { HeroJobDetailData, HeroJobStarUpData } from '../hero/panels/detail/jobRecords';
import type { HeroTalentSkillPreShowData, HeroTalentSkillShowData } from '../hero/panels/detail/talentRecords';
import type {
  HeroPhantomMake_PreviewParam,
  HeroPhantomMakeParam,
  HeroPhantomPopupParam,
} from '../hero/panels/phantom/phantomRecords';
import type { HeroTrainUpgradeData } from '../hero/panels/detail/HeroTrainUpgradeData';
import type { HeroUnion_StarData, HeroUnionPropData, HeroUnionSkillData } from '../hero/panels/detail/unionRecords';
import type { HeroTrainDropItemData } from '../hero/panels/hero/trainingRecords';
import type {
  CampBindSucessData,
  CampPreviewPropData,
  CampRefreshSkillShowData,
  CampStarUpData,
  CampSupResData,
  CampSupSkillSiteData,
  HeroGetArmyData,
} from '../hero/panels/troop/troopRecords';
import type { HeroAndCampUIData } from '../hero/panels/window/HeroAndCampUIData';
import type {
  TacticalCardChangeTipsParam,
  TacticalCardComParam,
  TacticalDetailParam,
  TacticalSkillPreviewParam,
  TacticalUpgradeParam,
} from '../hero/TacticalParams';
import type { BuildCreateListWindowData, HomeBuildUpLevelDialogData } from '../home/panelRecords';
import type { BagItemData, BagUseData, BagUseSelectData, ItemExchangeData } from '../items/bag/bagRecords';
import type {
  BagIntensifyData,
  BagResonancePropData,
  BagResonanceSuccessData,
  EquipDetailData,
} from '../items/lord/lordRecords';
import type {
  SmithyDlgData,
  SmithyForgeData,
  SmithyGetMaterialData,
  SmithyMergeMaterialData,
  SmithyRandPropData,
  SmithySuitPropData,
} from '../items/smithy/smithyRecords';
import type { ComFunOpenParam } from '../mainui/ComFunOpenParam';
import type { ComWarnEffectData } from '../mainui/ComWarnEffectData';
import type { FunctionOpenData } from '../mainui/FunctionOpenData';
import type { PlayerUplevelData } from '../mainui/PlayerUplevelData';
import type { ComExternalWebData } from '../platform/ComExternalWebData';
import type { PayAnswerData } from '../platform/PayAnswerData';
import type { HotfixWindowData } from '../player/HotfixWindowData';
import type { MilitaryUpgradeParam } from '../player/MilitaryUpgradeParam';
import type { PlayerHeadData } from '../player/PlayerHeadData';
import type { PSInfoParam } from '../player/PSInfoParam';
import type { ReputationUnlockParam } from '../player/ReputationUnlockParam';
import type { TempleInfoData } from '../player/TempleInfoData';
import type { PubKakuPreviewData, PubShowParam, PubWishParam } from '../recruit/PubParams';
import type { ChatParam } from '../social/ChatParam';
import type { MailDesData, MailMemberData, MailWriteData } from '../social/mailRecords';
import type { PlayerInfosData } from '../social/PlayerInfosData';
import type { TotalRankShowData } from '../social/TotalRankShowData';
import type { RechargeUIData } from '../shop/RechargeUIData';
import type { ShopBuyWndData } from '../shop/ShopBuyWndData';
import type { FunctionMissionDetailParam } from '../tasks/FunctionMissionDetailParam';
import type { GuideMissionDetailParam } from '../tasks/GuideMissionDetailParam';
import type { TaskDlgData } from '../tasks/TaskDlgData';
import type { BoxAniParam } from '../ui/widgets/BoxAniParam';
import type { BoxViewInfoPopupData } from '../ui/widgets/BoxViewInfoPopupData';
import type { ComAchieveParam } from '../ui/widgets/ComAchieveParam';
import type { CommonBattleTeamparam } from '../ui/widgets/CommonBattleTeamparam';
import type { CommonBoxReviewData } from '../ui/widgets/CommonBoxReviewData';
import type { CommonBuyCountParam } from '../ui/widgets/CommonBuyCountParam';
import type { CommonRankingParam } from '../ui/widgets/CommonRankingParam';
import type { CommonTeamViewData } from '../ui/widgets/CommonTeamViewData';
import type { CommonWaitParam } from '../ui/widgets/CommonWaitParam';
import type { ComNoticeParam } from '../ui/widgets/ComNoticeParam';
import type { ComPropPreviewParamn } from '../ui/widgets/ComPropPreviewParamn';
import type { DescriptionWindowData } from '../ui/widgets/DescriptionWindowData';
import type { ItemAccessPopupData } from '../ui/widgets/ItemAccessPopupData';
import type { ItemViewInfoPopupData } from '../ui/widgets/ItemViewInfoPopupData';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import type { ObtainItemDialogData } from '../ui/widgets/ObtainItemDialogData';
import type { ObtainItemSwapData2 } from '../ui/widgets/ObtainItemSwapData2';
import type { TextPromptParam } from '../ui/widgets/TextPromptParam';
import type { WMapCityHeroUIData } from '../worldmap/WMapCityHeroUIData';
import type { WMapCitySelectData } from '../worldmap/WMapCitySelectData';
import type { WMapCitySweepingData } from '../worldmap/WMapCitySweepingData';
import type { WMapHeroFightingUIData } from '../worldmap/WMapHeroFightingUIData';
import type { WMapHeroFragmentDropParam } from '../worldmap/WMapHeroFragmentDropParam';
import type { WMapPeopleTributeData } from '../worldmap/WMapPeopleTributeData';
import type { PanelManageIdx } from './PanelManageIdx';

/** The record of each panel that has one of its own. `openPanel` checks fields by it. */
export interface RecordOfPanel {
  [PanelManageIdx.BATTLE_WIN]: BattleWinPanelData;
  [PanelManageIdx.BATTLE_LOSE]: BattleLosePanelData;
  [PanelManageIdx.BATTLE_DATA_STATS]: BattleDataStatsPanelData;
  [PanelManageIdx.BATTLE_HERO_SHOW]: BattleHeroShowData;
  [PanelManageIdx.TIME_AXIS_INFO]: TimeAxisInfoData;
  [PanelManageIdx.HERO_SHARE]: HeroShareUIData;
  [PanelManageIdx.HERO_SHARE_BUY]: HeroShareUIData;
  [PanelManageIdx.HEROPROPPOP]: HeroPropDetailData;
  [PanelManageIdx.COMMON_HERO_SKILL_TIPS]: HeroSkillTipsData;
  [PanelManageIdx.HERO_UP_SKILL]: HeroUpSkillData;
  [PanelManageIdx.HERO_UP_SKILL_ALL]: HeroUpBothSkillData;
  [PanelManageIdx.HERO_SKCHANGE]: HeroSkChangeParam;
  [PanelManageIdx.HERO_SKCHANGE_UPGRADE]: HeroSkChangeUpgradeParam;
  [PanelManageIdx.HERO_FATE_DETAIL]: HeroFatePopupData;
  [PanelManageIdx.HERO_FATE_UPDATE]: HeroFateUpgradeData;
  [PanelManageIdx.HERO_HEROTRAINING_UPDATE]: HeroTrainUpgradeData;
  [PanelManageIdx.COMMON_HERO_TALENTSKILL]: HeroTalentSkillShowData;
  [PanelManageIdx.HERO_TALENT_SKILL_PRE]: HeroTalentSkillPreShowData;
  [PanelManageIdx.HERO_TALENTINTRPOPUP]: HeroTalentSkillPreShowData;
  [PanelManageIdx.HERO_PHANTOM_POPUP]: HeroPhantomPopupParam;
  [PanelManageIdx.HERO_PHANTOM_MAKE]: HeroPhantomMakeParam;
  [PanelManageIdx.HERO_PHANTOM_MAKE_PRIVIEW]: HeroPhantomMake_PreviewParam;
  [PanelManageIdx.HERO_JOB_DETAIL]: HeroJobDetailData;
  [PanelManageIdx.HERO_JOB_STAR]: HeroJobStarUpData;
  [PanelManageIdx.HERO_UNION_PROP]: HeroUnionPropData;
  [PanelManageIdx.HERO_UNION_SKILL]: HeroUnionSkillData;
  [PanelManageIdx.HERO_UNION_STAR]: HeroUnion_StarData;
  [PanelManageIdx.HERO_DROP_ITEM]: HeroTrainDropItemData;
  [PanelManageIdx.COMMON_HERO_SHOW]: CommonHeroShowParam;
  [PanelManageIdx.HERO_TEAM_WND]: HeroTeamParam;
  [PanelManageIdx.HERO_TEAM_LINK_EFFECT]: HeroTeamLinkEffectParam;
  [PanelManageIdx.HERO_TEAM_LINE_UP]: HeroTeamLineUpParam;
  [PanelManageIdx.HERO_TEAM_REBIRTH_WND]: HeroTeamRebirthData;
  [PanelManageIdx.RECOMMEND_WND]: RecommendData;
  [PanelManageIdx.HERO_CAMP_UI]: HeroAndCampUIData;
  [PanelManageIdx.HERO_GET_ARMY]: HeroGetArmyData;
  [PanelManageIdx.CAMP_BIND_SUCESS]: CampBindSucessData;
  [PanelManageIdx.COMMON_CAMP_REFRESHSKILL]: CampRefreshSkillShowData;
  [PanelManageIdx.CAMP_SUPSKILL_SITE]: CampSupSkillSiteData;
  [PanelManageIdx.CAMP_SUP_PROPTOTAL]: CampSupResData;
  [PanelManageIdx.CAMP_SUP_TIPS]: CampPreviewPropData;
  [PanelManageIdx.CAMP_SINGLE_PAGE]: CampStarUpData;
  [PanelManageIdx.TACTICAL_DETAIL]: TacticalDetailParam;
  [PanelManageIdx.TACTICAL_CARDCHANGE]: TacticalCardComParam;
  [PanelManageIdx.TACTICAL_CARDCHANGE_TIPS]: TacticalCardChangeTipsParam;
  [PanelManageIdx.TACTICAL_SKILL_PREVIEW]: TacticalSkillPreviewParam;
  [PanelManageIdx.TACTICAL_UPGRADE]: TacticalUpgradeParam;
  [PanelManageIdx.BUILD_UPLEVEL_DLG]: HomeBuildUpLevelDialogData;
  [PanelManageIdx.BUILD_CREATE_LIST_WND]: BuildCreateListWindowData;
  [PanelManageIdx.COM_FUNOPEN_WINDOW]: ComFunOpenParam;
  [PanelManageIdx.FUNCTION_OPEN]: FunctionOpenData;
  [PanelManageIdx.PLAYER_UPLEVEL]: PlayerUplevelData;
  [PanelManageIdx.COMMON_WARNEFFECT]: ComWarnEffectData;
  [PanelManageIdx.COMMON_EXTERNAL_WAB]: ComExternalWebData;
  [PanelManageIdx.PAY_SDK_POP]: PayAnswerData;
  [PanelManageIdx.COMMON_HOTFIX]: HotfixWindowData;
  [PanelManageIdx.PLAYER_HEAD]: PlayerHeadData;
  [PanelManageIdx.BAG_DLG]: TempleInfoData;
  [PanelManageIdx.COMMON_PROPERTY_S_INFO]: PSInfoParam;
  [PanelManageIdx.REPUTATION_UNLOCK]: ReputationUnlockParam;
  [PanelManageIdx.MILITARY_STAR]: MilitaryUpgradeParam;
  [PanelManageIdx.PUB_SHOW]: PubShowParam;
  [PanelManageIdx.PUB_WISH]: PubWishParam;
  [PanelManageIdx.PUB_KAKU_PREVIEW]: PubKakuPreviewData;
  [PanelManageIdx.TOTAL_RANK]: TotalRankShowData;
  [PanelManageIdx.COMMON_PLAYER_INFORMATION]: PlayerInfosData;
  [PanelManageIdx.CHAT_WND]: ChatParam;
  [PanelManageIdx.MAIL_DES_WND]: MailDesData;
  [PanelManageIdx.MAIL_WRITE_WND]: MailWriteData;
  [PanelManageIdx.MAIL_MEMBER_WND]: MailMemberData;
  [PanelManageIdx.RECHARGE_DLG]: RechargeUIData;
  [PanelManageIdx.SHOP_BUY_WND]: ShopBuyWndData;
  [PanelManageIdx.COMMON_PROMPT_TEXT]: TextPromptParam;
  [PanelManageIdx.BAG_EQUIP_DETAIL]: EquipDetailData;
  [PanelManageIdx.BAG_INTENSIFY]: BagIntensifyData;
  [PanelManageIdx.BAG_RESONANCE_PROP]: BagResonancePropData;
  [PanelManageIdx.BAG_RESONANCE_SUCCESS]: BagResonanceSuccessData;
  [PanelManageIdx.SMITHY_DLG]: SmithyDlgData;
  [PanelManageIdx.SMITHY_FORGE_WND]: SmithyForgeData;
  [PanelManageIdx.SMITHY_GETMATERIAL_WND]: SmithyGetMaterialData;
  [PanelManageIdx.SMITHY_MERGEMATERIAL_WND]: SmithyMergeMaterialData;
  [PanelManageIdx.SMITHY_RANDPROPERTY_WND]: SmithyRandPropData;
  [PanelManageIdx.SMITHY_SUITPROPERTY_WND]: SmithySuitPropData;
  [PanelManageIdx.BAG_USE_WND]: BagUseData;
  [PanelManageIdx.BAG_SELL]: BagItemData;
  [PanelManageIdx.BAG_USE_SELECT_WND]: BagUseSelectData;
  [PanelManageIdx.BAG_USE_SELECTMORE_WND]: BagItemData;
  [PanelManageIdx.BAG_ITEM_EXCHANGE]: BagItemData;
  [PanelManageIdx.BAG_ITEM_EXCHANGE_SELECT]: ItemExchangeData;
  [PanelManageIdx.COMMON_MESSAGEBOX]: MessageBoxData;
  [PanelManageIdx.COMMON_WAIT]: CommonWaitParam;
  [PanelManageIdx.COMMON_PROP_PREVIEW]: ComPropPreviewParamn;
  [PanelManageIdx.COMMON_OBTAIN_DIALOG]: ObtainItemDialogData;
  [PanelManageIdx.COMMON_BOXANIMATION]: BoxAniParam;
  [PanelManageIdx.COMMON_BOXREVIEW]: CommonBoxReviewData;
  [PanelManageIdx.COMMON_OBTAIN_SWAP]: ObtainItemSwapData2;
  [PanelManageIdx.COMMON_RANKING]: CommonRankingParam;
  [PanelManageIdx.TASK_DLG]: TaskDlgData;
  [PanelManageIdx.FUNCTION_MISSION_DETAIL]: FunctionMissionDetailParam;
  [PanelManageIdx.GUIDE_MISSION_DETAIL]: GuideMissionDetailParam;
  [PanelManageIdx.COMMON_BUY_COUNT]: CommonBuyCountParam;
  [PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP]: ItemViewInfoPopupData;
  [PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP]: BoxViewInfoPopupData;
  [PanelManageIdx.COMMON_ITEM_ACCESSPOPUP]: ItemAccessPopupData;
  [PanelManageIdx.COMMON_BATTLE_TEAM]: CommonBattleTeamparam;
  [PanelManageIdx.COMMON_TEAM_VIEW]: CommonTeamViewData;
  [PanelManageIdx.COMMON_DESCRIPTIONWINDOW]: DescriptionWindowData;
  [PanelManageIdx.COMMON_NOTICE]: ComNoticeParam;
  [PanelManageIdx.COMMON_ACHIEVE]: ComAchieveParam;
  [PanelManageIdx.MAP_CITYHEROUI]: WMapCityHeroUIData;
  [PanelManageIdx.MAP_CITYOPERATIONG]: WMapCitySelectData;
  [PanelManageIdx.MAP_HEROFIGHTING]: WMapHeroFightingUIData;
  [PanelManageIdx.MAP_CITYSWEEPING]: WMapCitySweepingData;
  [PanelManageIdx.MAP_HEROFRAGMENT_DROP]: WMapHeroFragmentDropParam;
  [PanelManageIdx.MAP_PEOPLERTRIBUTE]: WMapPeopleTributeData;
}
