// Pages and popups of the hero and troop window. A page is one line, as
// heroPages.set(FunctionManageIdx.HERO_LV, (host) => new HeroInfoUI_UP(host));
import { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import { HeroShareUIData } from './detail/detailRecords';
import { HeroFatePopupData, HeroFateUpgradeData } from './detail/fateRecords';
import { HeroFatePopup } from './detail/HeroFatePopup';
import { HeroFateUpgrade } from './detail/HeroFateUpgrade';
import { HeroJobDetail } from './detail/HeroJobDetail';
import { HeroJobStarUp } from './detail/HeroJobStarUp';
import { HeroPropDetail } from './detail/HeroPropDetail';
import { HeroPropDetailData } from './detail/HeroPropDetailData';
import { HeroQualityUpgrade } from './detail/HeroQualityUpgrade';
import { HeroShareUI } from './detail/HeroShareUI';
import { HeroSkChange } from './detail/HeroSkChange';
import { HeroSkChangeUpgrade } from './detail/HeroSkChangeUpgrade';
import { HeroSkillTips } from './detail/HeroSkillTips';
import { HeroTalentIntrPopup } from './detail/HeroTalentIntrPopup';
import { HeroTalentSkillPreShow } from './detail/HeroTalentSkillPreShow';
import { HeroTalentSkillShow } from './detail/HeroTalentSkillShow';
import { HeroTrainUpgrade } from './detail/HeroTrainUpgrade';
import { HeroTrainUpgradeData } from './detail/HeroTrainUpgradeData';
import { HeroUnion_Star } from './detail/HeroUnion_Star';
import { HeroUnionProp } from './detail/HeroUnionProp';
import { HeroUnionSkill } from './detail/HeroUnionSkill';
import { HeroUpBothSkill } from './detail/HeroUpBothSkill';
import { HeroUpSkill } from './detail/HeroUpSkill';
import { HeroWuShengInfo } from './detail/HeroWuShengInfo';
import { HeroJobDetailData, HeroJobStarUpData } from './detail/jobRecords';
import {
  HeroSkChangeParam,
  HeroSkChangeUpgradeParam,
  HeroSkillTipsData,
  HeroUpBothSkillData,
  HeroUpSkillData,
} from './detail/skillRecords';
import { HeroTalentSkillPreShowData, HeroTalentSkillShowData } from './detail/talentRecords';
import { HeroUnion_StarData, HeroUnionPropData, HeroUnionSkillData } from './detail/unionRecords';
import { HeroInfo_Union } from './hero/HeroInfo_Union';
import { HeroInfoUI_Fate } from './hero/HeroInfoUI_Fate';
import { HeroInfoUI_Qualityid } from './hero/HeroInfoUI_Qualityid';
import { HeroInfoUI_Skill } from './hero/HeroInfoUI_Skill';
import { HeroInfoUI_Star } from './hero/HeroInfoUI_Star';
import { HeroInfoUI_Talent } from './hero/HeroInfoUI_Talent';
import { HeroInfoUI_Training } from './hero/HeroInfoUI_Training';
import { HeroinfoUI_Transfer } from './hero/HeroinfoUI_Transfer';
import { HeroInfoUI_UP } from './hero/HeroInfoUI_UP';
import { HeroTrainDropItem } from './hero/HeroTrainDropItem';
import { HeroTrainDropItemData } from './hero/trainingRecords';
import { heroPages, troopPages } from './pages';
import { HeroInfo_Phantom } from './phantom/HeroInfo_Phantom';
import { HeroPhantomMake } from './phantom/HeroPhantomMake';
import { HeroPhantomMake_Preview } from './phantom/HeroPhantomMake_Preview';
import { HeroPhantomPopup } from './phantom/HeroPhantomPopup';
import { HeroPhantomMake_PreviewParam, HeroPhantomMakeParam, HeroPhantomPopupParam } from './phantom/phantomRecords';
import { CampBindSucess } from './troop/CampBindSucess';
import { CampPreviewProp } from './troop/CampPreviewProp';
import { CampRefreshSkillShow } from './troop/CampRefreshSkillShow';
import { CampStarUp } from './troop/CampStarUp';
import { CampSupRes } from './troop/CampSupRes';
import { CampSupSkillSite } from './troop/CampSupSkillSite';
import { CampUI_Refresh } from './troop/CampUI_Refresh';
import { CampUI_Star } from './troop/CampUI_Star';
import { CampUI_Sup } from './troop/CampUI_Sup';
import { CampUI_UP } from './troop/CampUI_UP';
import { HeroGetArmy } from './troop/HeroGetArmy';
import {
  CampBindSucessData,
  CampPreviewPropData,
  CampRefreshSkillShowData,
  CampStarUpData,
  CampSupResData,
  CampSupSkillSiteData,
  HeroGetArmyData,
} from './troop/troopRecords';

const { POPUPLAYER } = PanelManageLayer;

heroPages.set(FunctionManageIdx.HERO_LV, (host) => new HeroInfoUI_UP(host));
troopPages.set(0, (host) => new CampUI_UP(host));
heroPages.set(FunctionManageIdx.HERO_SKILL, (host) => new HeroInfoUI_Skill(host));
heroPages.set(FunctionManageIdx.HERO_ENTANGLEMENT, (host) => new HeroInfoUI_Fate(host));
heroPages.set(FunctionManageIdx.HERO_TALENT, (host) => new HeroInfoUI_Talent(host));
heroPages.set(FunctionManageIdx.HERO_ASCEND_STAR, () => new HeroInfoUI_Star());
troopPages.set(1, () => new CampUI_Star());
troopPages.set(2, (host) => new CampUI_Refresh(host));
troopPages.set(3, (host) => new CampUI_Sup(host));
heroPages.set(FunctionManageIdx.HERO_PHANTOM, (host) => new HeroInfo_Phantom(host, 'hero'));
troopPages.set(4, (host) => new HeroInfo_Phantom(host, 'army'));
heroPages.set(FunctionManageIdx.HERO_QUALITYID, (host) => new HeroInfoUI_Qualityid(host));
heroPages.set(FunctionManageIdx.HERO_TRAINGING, (host) => new HeroInfoUI_Training(host));
heroPages.set(FunctionManageIdx.HERO_TRANSFER, (host) => new HeroinfoUI_Transfer(host));
heroPages.set(FunctionManageIdx.HERO_UNION, (host) => new HeroInfo_Union(host));

const panels = addPanels(
  {
    name: PanelManageIdx.HEROPROPPOP,
    _class: HeroPropDetail,
    resName: ['Hero3', 'Common'],
    parentID: POPUPLAYER,
    record: () => new HeroPropDetailData(),
  },
  {
    name: PanelManageIdx.HERO_FATE_DETAIL,
    _class: HeroFatePopup,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroFatePopupData(),
  },
  { name: PanelManageIdx.HERO_WUSHENG, _class: HeroWuShengInfo, resName: ['Hero3'], parentID: POPUPLAYER },
  {
    name: PanelManageIdx.HERO_SHARE,
    _class: HeroShareUI,
    resName: ['Hero3', 'Item', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroShareUIData(),
  },
  {
    name: PanelManageIdx.HERO_SHARE_BUY,
    _class: HeroShareUI,
    resName: ['Hero3', 'Item', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroShareUIData(),
  },
  {
    name: PanelManageIdx.HERO_FATE_UPDATE,
    _class: HeroFateUpgrade,
    resName: ['Hero3', 'Common', 'Head', 'UIAni'],
    parentID: POPUPLAYER,
    record: () => new HeroFateUpgradeData(),
  },
  {
    name: PanelManageIdx.COMMON_HERO_TALENTSKILL,
    _class: HeroTalentSkillShow,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTalentSkillShowData(),
  },
  {
    name: PanelManageIdx.HERO_TALENT_SKILL_PRE,
    _class: HeroTalentSkillPreShow,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTalentSkillPreShowData(),
  },
  {
    name: PanelManageIdx.HERO_TALENTINTRPOPUP,
    _class: HeroTalentIntrPopup,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTalentSkillPreShowData(),
  },
  {
    name: PanelManageIdx.HERO_PHANTOM_POPUP,
    _class: HeroPhantomPopup,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroPhantomPopupParam(),
  },
  {
    name: PanelManageIdx.HERO_PHANTOM_MAKE,
    _class: HeroPhantomMake,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroPhantomMakeParam(),
  },
  {
    name: PanelManageIdx.HERO_PHANTOM_MAKE_PRIVIEW,
    _class: HeroPhantomMake_Preview,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroPhantomMake_PreviewParam(),
  },
  {
    name: PanelManageIdx.HERO_HEROTRAINING_UPDATE,
    _class: HeroTrainUpgrade,
    resName: ['Hero3', 'Common', 'Head', 'UIAni'],
    parentID: POPUPLAYER,
    record: () => new HeroTrainUpgradeData(),
  },
  {
    name: PanelManageIdx.COMMON_HERO_SKILL_TIPS,
    _class: HeroSkillTips,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroSkillTipsData(),
  },
  {
    name: PanelManageIdx.HERO_UP_SKILL,
    _class: HeroUpSkill,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUpSkillData(),
  },
  {
    name: PanelManageIdx.HERO_UP_SKILL_ALL,
    _class: HeroUpBothSkill,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUpBothSkillData(),
  },
  {
    name: PanelManageIdx.HERO_SKCHANGE,
    _class: HeroSkChange,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroSkChangeParam(),
  },
  {
    name: PanelManageIdx.HERO_SKCHANGE_UPGRADE,
    _class: HeroSkChangeUpgrade,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroSkChangeUpgradeParam(),
  },
  {
    name: PanelManageIdx.HERO_UNION_PROP,
    _class: HeroUnionProp,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUnionPropData(),
  },
  {
    name: PanelManageIdx.HERO_UNION_SKILL,
    _class: HeroUnionSkill,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUnionSkillData(),
  },
  {
    name: PanelManageIdx.HERO_UNION_STAR,
    _class: HeroUnion_Star,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroUnion_StarData(),
  },
  {
    name: PanelManageIdx.HERO_DROP_ITEM,
    _class: HeroTrainDropItem,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroTrainDropItemData(),
  },
  {
    name: PanelManageIdx.HERO_JOB_DETAIL,
    _class: HeroJobDetail,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroJobDetailData(),
  },
  {
    name: PanelManageIdx.HERO_JOB_STAR,
    _class: HeroJobStarUp,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroJobStarUpData(),
  },
  {
    name: PanelManageIdx.HERO_UP_QUALITY,
    _class: HeroQualityUpgrade,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.HERO_GET_ARMY,
    _class: HeroGetArmy,
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new HeroGetArmyData(),
  },
  {
    name: PanelManageIdx.CAMP_BIND_SUCESS,
    _class: CampBindSucess,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampBindSucessData(),
  },
  {
    name: PanelManageIdx.COMMON_CAMP_REFRESHSKILL,
    _class: CampRefreshSkillShow,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampRefreshSkillShowData(),
  },
  {
    name: PanelManageIdx.CAMP_SUPSKILL_SITE,
    _class: CampSupSkillSite,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampSupSkillSiteData(),
  },
  {
    name: PanelManageIdx.CAMP_SUP_PROPTOTAL,
    _class: CampSupRes,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampSupResData(),
  },
  {
    name: PanelManageIdx.CAMP_SUP_TIPS,
    _class: CampPreviewProp,
    resName: ['Hero3', 'Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CampPreviewPropData(),
  },
  {
    name: PanelManageIdx.CAMP_SINGLE_PAGE,
    _class: CampStarUp,
    resName: ['Hero3', 'Common', 'Head', 'UIAni'],
    parentID: POPUPLAYER,
    record: () => new CampStarUpData(),
  },
);

declare module '../../core/features' {
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
}
