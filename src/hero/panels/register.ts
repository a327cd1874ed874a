// Pages and popups of the hero and troop window. A page is one line, as
// heroPages.set(FunctionManageIdx.HERO_LV, (host) => new HeroInfoUI_UP(host));
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { PanelManage } from '../../ui/framework/PanelManage';
import { HeroFatePopupData, HeroFateUpgradeData } from './detail/fateRecords';
import { HeroFatePopup } from './detail/HeroFatePopup';
import { HeroFateUpgrade } from './detail/HeroFateUpgrade';
import { HeroTalentIntrPopup } from './detail/HeroTalentIntrPopup';
import { HeroTalentSkillPreShow } from './detail/HeroTalentSkillPreShow';
import { HeroTalentSkillShow } from './detail/HeroTalentSkillShow';
import { HeroTalentSkillPreShowData, HeroTalentSkillShowData } from './detail/talentRecords';
import { HeroInfoUI_Fate } from './hero/HeroInfoUI_Fate';
import { HeroInfoUI_Talent } from './hero/HeroInfoUI_Talent';
import { heroPages } from './pages';

const { POPUPLAYER } = PanelManageLayer;

heroPages.set(FunctionManageIdx.HERO_ENTANGLEMENT, (host) => new HeroInfoUI_Fate(host));
heroPages.set(FunctionManageIdx.HERO_TALENT, (host) => new HeroInfoUI_Talent(host));

PanelManage.initPanelObject.push(
  { name: PanelManageIdx.HERO_FATE_DETAIL, className: 'HeroFatePopup', _class: HeroFatePopup, resName: ['Hero3', 'Common', 'Head'], parentID: POPUPLAYER, record: () => new HeroFatePopupData() },
  { name: PanelManageIdx.HERO_FATE_UPDATE, className: 'HeroFateUpgrade', _class: HeroFateUpgrade, resName: ['Hero3', 'Common', 'Head', 'UIAni'], parentID: POPUPLAYER, record: () => new HeroFateUpgradeData() },
  { name: PanelManageIdx.COMMON_HERO_TALENTSKILL, className: 'HeroTalentSkillShow', _class: HeroTalentSkillShow, resName: ['Hero3', 'Common', 'Head'], parentID: POPUPLAYER, record: () => new HeroTalentSkillShowData() },
  { name: PanelManageIdx.HERO_TALENT_SKILL_PRE, className: 'HeroTalentSkillPreShow', _class: HeroTalentSkillPreShow, resName: ['Hero3', 'Common', 'Head'], parentID: POPUPLAYER, record: () => new HeroTalentSkillPreShowData() },
  { name: PanelManageIdx.HERO_TALENTINTRPOPUP, className: 'HeroTalentIntrPopup', _class: HeroTalentIntrPopup, resName: ['Hero3', 'Common', 'Head'], parentID: POPUPLAYER, record: () => new HeroTalentSkillPreShowData() },
);
