import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { splitList, splitPlaces } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { stage } from '../engine/Stage';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { QF_Window } from '../ui/framework/QF_Window';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import type { FloatLine } from '../ui/widgets/CommonLabelControllerParam';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionSkill, SkillStatus, skillOf, statusOf } from './LegionSkill';
import type { LegionSkillData } from './LegionSkillData';
import type { LegionSkillLevelupData } from './LegionSkillLevelupData';
import { MessageBoxKind } from '../core/MessageBoxKind';

const HELP_TEXT = 9900126;
const NONE_LEFT_TEXT = 601084;
const LEFT_TEXT = 601078;
const ENOUGH_TEXT = 108275;
const TOO_FEW_TEXT = 108276;
const ASK_GOLD_TEXT = 601346;
const TOO_FEW_SOUND = 110;
const POINTS_TEXT = 601735;
const SKILL_GAIN_TEXT = 601304;
const LEGION_GAIN_TEXT = 601305;
const MERIT_GAIN_TEXT = 601306;
const ITEM_GAIN_TEXT = 601894;
const FULL_TODAY_TEXT = 601369;
const TIERS = [1, 2, 3] as const;
type Tier = (typeof TIERS)[number];
type Level = TableRows['FACTION_SKILL_LV'];

/** Details of a legion skill, and buttons to donate to it. */
export class LegionSkillLevelup extends QF_Window<'Legion/LegionSkillLevelup'> {
  private skill!: LegionSkillData;

  constructor() {
    super('Legion/LegionSkillLevelup');
    const { view } = this;
    for (const tier of TIERS) view.getChild(`btn_donate_${(tier - 1) as 0}`).onClick(this, () => this.donate(tier));
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
    const log = view.getChild('list_log');
    log.setRenderer(this, (index: number, item: UiOf<'Legion/LegionSkillLevelup.list_log_item'>) => {
      item.getChild('text_des').text = this.skill.m_aryLog[index];
    });
  }

  override onDisplay(record: LegionSkillLevelupData): boolean {
    super.onDisplay(record);
    this.skill = skillOf(record.skillID);
    LegionLogic.sendGetSkillLog(record.skillID);
    this.update();
    for (const event of [
      GameEventType.LEGION_SKILL_UPDATE,
      GameEventType.LEGION_SKILL_LOG_UPDATE,
      GameEventType.LEGION_UPDATE,
    ])
      GameEventManager.on(event, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  override socketReconnect(): void {
    LegionLogic.sendGetSkillLog(this.skill.m_nID);
  }

  /** Row with the prices and gains of donations. A skill without a level uses the row of level 1. */
  private get level(): Level | undefined {
    const { m_nID, m_nLevel } = this.skill;
    return TemplateReader.getLegionLevelById(m_nID, m_nLevel || 1);
  }

  private priceOf(tier: Tier): [item: number, count: number] {
    const [, item = 0, count = 0] = splitPlaces(this.level?.[`cost${tier}`], ':').map(Number);
    return [item, count];
  }

  update(): void {
    const { view } = this;
    this.skill = skillOf(this.skill.m_nID);
    const { m_nID, m_nLevel, m_nExp, m_nState, m_aryLog } = this.skill;
    const next = TemplateReader.getLegionLevelById(m_nID, m_nLevel + 1);
    const status = statusOf(this.skill);
    LegionSkill.updateSkillIconCom(view.getChild('com_skill'), this.skill);
    view.setPage('status', status);
    view.getChild('text_effect').text = view.getChild('text_effect2').text = effectOf(
      m_nLevel ? this.level : undefined,
    );
    view.getChild('text_next_effect').text = next ? effectOf(next) : 'max';
    const bar = view.getChild('bar_exp');
    bar.max = next?.exp ?? (m_nExp || 1);
    bar.value = m_nExp;
    bar.text = `${m_nExp}/${next?.exp ?? '-'}`;
    const donationsLeft = LegionData.getSurplusDonateCount();
    const text = (id: TextId) => TemplateReader.getLanguageById(id);
    view.getChild('text_surplus_donate').text =
      m_nState === 0
        ? text(Text.SKILL_LOCKED)
        : !donationsLeft
          ? text(NONE_LEFT_TEXT)
          : `${text(LEFT_TEXT)}${donationsLeft}/${LegionData.inst.levelRow?.jcount}`;
    for (const tier of TIERS) this.drawTier(tier, status === SkillStatus.OPEN && m_nState !== 0 && donationsLeft > 0);
    view.getChild('list_log').numItems = m_aryLog.length;
  }

  private drawTier(tier: Tier, allowed: boolean): void {
    const [id, count] = this.priceOf(tier);
    const owned = CharData.getResValue(id);
    const button = this.view.getChild(`btn_donate_${(tier - 1) as 0}`);
    const price = this.view.getChild(`com_donate_cost_${(tier - 1) as 0}`);
    button.enabled = allowed;
    button.showRedPoint(allowed && LegionData.isSkillShowRedDot(this.skill.m_nID));
    price.icon = ComFunConfig.getIconUrl(id);
    price.title = TemplateReader.getLanguageById2(
      owned >= count ? ENOUGH_TEXT : TOO_FEW_TEXT,
      ComFunConfig.frameValue(owned),
      ComFunConfig.frameValue(count),
    );
  }

  private donate(tier: Tier): void {
    const [itemID, demandNum] = this.priceOf(tier);
    const send = () => this.send(tier);
    if (CharData.getResValue(itemID) < demandNum) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum });
      QF_SoundManager.playOtherSound(TOO_FEW_SOUND);
    } else if (itemID === D.RESOURCE_ID_GOLD) {
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.LEGION_SKILL_COST_GOLD,
        price: demandNum,
        // The skill's level may rise while the confirmation window is open, which changes the price.
        about: () => String(this.priceOf(tier)),
        content: TemplateReader.getLanguageById2(ASK_GOLD_TEXT, demandNum),
        okHandler: Callback.of(null, send),
      });
    } else send();
  }

  private send(type: Tier): void {
    const lines = gainLines(this.level!, type, LegionData.inst.m_nDaySurplusExp);
    const showGains = () =>
      CommonLabelController.addController({
        strConName: 'Com_FloatText',
        strTxName: 'fadeIn',
        x: stage.width / 2,
        y: stage.height / 2,
        mapParam: { aryItem: lines },
      });
    LegionLogic.sendSetSkillDonate({ id: this.skill.m_nID, type }, Callback.of(null, showGains));
  }
}

function effectOf(level: Level | undefined): string {
  if (!level) return '';
  const { CBuff, prop } = level;
  if (CBuff > 0) return TemplateReader.getTemplateById(TemplateReader.CBUFF, CBuff)?.Desc ?? '';
  const [first] = PropertySLogic.formatString(prop);
  if (!first) return '';
  const { typeName, proValue_B, fixedValue } = first;
  const value =
    proValue_B > 0 || !fixedValue ? `${proValue_B}%` : fixedValue + TemplateReader.getLanguageById(POINTS_TEXT);
  return `${typeName} +${value}`;
}

/** Texts for the gains of a donation. */
export function gainLines(level: Level, tier: Tier, legionExperienceLeft: number): FloatLine[] {
  const rewards = splitList(level[`FactionExp${tier}`]).map((entry) => entry.split(':').map(Number));
  const sum = (item: number) => rewards.reduce((total, [, id, count]) => total + (id === item ? count : 0), 0);
  const line = (text: TextId, values: unknown[], moveType = 0) => ({
    des: TemplateReader.getLanguageById2(text, ...values),
    moveType,
  });
  const merit = sum(D.RESOURCE_ID_JUN_GONG);
  const legion = sum(D.RESOURCE_ID_LEGION_EXP);
  return [
    ...(level[`exp${tier}`] ? [line(SKILL_GAIN_TEXT, [level[`exp${tier}`]])] : []),
    ...(merit ? [line(MERIT_GAIN_TEXT, [merit])] : []),
    ...(!legion
      ? []
      : legionExperienceLeft <= legion
        ? [line(FULL_TODAY_TEXT, [], 3)]
        : [line(LEGION_GAIN_TEXT, [legion])]),
    ...rewards.flatMap(([, id, count]) => {
      const item = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
      const counted = id === D.RESOURCE_ID_JUN_GONG || id === D.RESOURCE_ID_LEGION_EXP;
      return item && !counted ? [line(ITEM_GAIN_TEXT, [item.name, count], 3)] : [];
    }),
  ];
}
