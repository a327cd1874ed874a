import { explain } from '../../../core/explain';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { prompt } from '../../../core/prompt';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Ease } from '../../../engine/Ease';
import { Tween } from '../../../engine/Tween';
import { CharData } from '../../../player/CharData';
import { PlayerLogic } from '../../../player/PlayerLogic';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';

const POWER_TEXT = 106136;
const HELP_TEXT = 9900013;
const ANIMATION_MS = 300;
const BAR_DELAY_MS = 100;
const ATTRIBUTE_BLOCKS = [
  ['atk', 'com_atkafter', Text.ATTACK],
  ['def', 'com_defafter', Text.DEFENCE],
  ['maxhp', 'com_maxHpafter', Text.HEALTH],
] as const;

type Values = Record<'atk' | 'def' | 'maxhp', number>;

/** The present level of the war god, and the player's way to the next one. */
interface LevelInfo {
  /** The power that leads from this level to the next one, and how much of it the player has. */
  needPower: number;
  progress: number;
  /** The attributes that this level gives. */
  values: Values;
  isTop: boolean;
}

/**
 * Window of the war god, whose level depends on the power of all heroes and whose attributes strengthen all heroes.
 * `getLevelUp` requests his next level. `UpDataWS` then shows what he has gained, as after every change of his power.
 *
 * From the request on, gains of heroes do not appear as floating text (`isFloatWorld`), because `UpDataWS` shows those
 * of the war god there. `allowFloating` ends this after the reply, after a refusal, or when the window closes.
 */
export class HeroWuShengInfo extends QF_Window<'Hero3/HeroWuShengInfo'> {
  /** The war god's attributes when they were last shown. `UpDataWS` compares the new ones with them. */
  private oldProp: Values = { atk: 0, def: 0, maxhp: 0 };
  /** The power that the window shows now. The number counts up until it reaches the current power. */
  private readonly displayed = { power: 0 };

  constructor() {
    super('Hero3/HeroWuShengInfo');
    this.view.getChild('btn_UpWS').onClick(this, this.getLevelUp);
    this.view.getChild('btn_help').onClick(this, this.getHelp);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.setData();
    GameEventManager.on(GameEventType.HERO_WUSHENG_UPDATE, this, this.UpDataWS);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
    return true;
  }

  /** Shows the war god without animation. */
  private setData(): void {
    this.stopMoving();
    this.displayed.power = CharData.totalwushengPower;
    this.view.getChild('com_god').getChild('lod_god').url = ResConfig.getWarGodUrl(CharData.getHeadId);
    this.showPower();
    const info = getRightInfo();
    this.showLevel(info);
    this.oldProp = info.values;
  }

  /** Shows the war god's level, his attributes, and a bar with the way to his next level. */
  private showLevel({ needPower, progress, values, isTop }: LevelInfo): void {
    const { view } = this;
    const level = Math.max(CharData.wushengLv, 1);
    view.getChild('text_lvafter').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(level);
    for (const [key, block, name] of ATTRIBUTE_BLOCKS) {
      view.getChild(block).getChild('text_name').text = TemplateReader.getLanguageById(name);
      view.getChild(block).getChild('text_prop').text = String(values[key]);
    }
    // The bar is full at the highest level.
    const bar = view.getChild('bar_expProgress');
    bar.max = isTop ? 1 : needPower;
    bar.value = isTop ? 1 : Math.min(progress, needPower);
    bar.getChild('title').text = `${progress}/${needPower}`;
    bar.getChild('title').visible = !isTop;
    view.getChild('btn_UpWS').enabled = !isTop;
  }

  private showPower(): void {
    this.view.getChild('text_wushengPr').text = TemplateReader.getLanguageById(
      POWER_TEXT,
      ComFunConfig.frameValue2(Math.floor(this.displayed.power)),
    );
  }

  /** Counts the shown power up to the current one. */
  private playNumEffect(): void {
    const roll = Tween.to(this.displayed, { power: CharData.totalwushengPower }, ANIMATION_MS);
    roll.onUpdate = () => this.showPower();
  }

  private getHelp(): void {
    explain(HELP_TEXT, this.view.getChild('btn_help'));
  }

  /** Requests the war god's next level if the player has enough power for it. */
  private getLevelUp(): void {
    const { needPower, progress, isTop } = getRightInfo();
    if (isTop) return;
    if (progress < needPower) {
      prompt(Text.NOT_ENOUGH_WAR_GOD_POWER);
      return;
    }
    // Until the reply, gains of heroes do not float over this window, because it will show those of the war god.
    HeroData.inst.isFloatWorld = false;
    PlayerLogic.sendWuShengUpgrade();
  }

  /**
   * The war god has a new level or more power: the bar fills, the power counts up, and gains appear as floating text.
   */
  private UpDataWS(): void {
    this.stopMoving();
    const info = getRightInfo();
    this.showLevel(info);
    const fill = this.view.getChild('bar_expProgress').getChild('bar');
    const { width } = fill;
    fill.width = 0;
    Tween.to(fill, { width }, ANIMATION_MS, Ease.linear, undefined, BAR_DELAY_MS);
    this.playNumEffect();
    // Shows the gains of the war god as floating text.
    HeroData.getAttributeTips(info.values, this.oldProp);
    this.oldProp = info.values;
    // Gains of heroes may appear again.
    this.allowFloating();
  }

  override onHide(): void {
    super.onHide();
    this.stopMoving();
    this.allowFloating();
  }

  private stopMoving(): void {
    Tween.clearAll(this.displayed);
    Tween.clearAll(this.view.getChild('bar_expProgress').getChild('bar'));
  }

  private onRequestFailed(code: number): void {
    if (code === Proto.API.ProtoPlayer_PlayerWushengUpgradeReq) this.allowFloating();
  }

  private allowFloating(): void {
    HeroData.inst.isFloatWorld = true;
  }
}

/** Reads what the server has sent about the war god's present level. */
function getRightInfo(): LevelInfo {
  // "power from this level to the next:total power at the start of this level:attributes:highest level"
  const info = String(CharData.m_wushengInfo ?? '').split(':');
  const [needPower = '0', needToTalPower = '0', wuShengProp = '', wuShengMaxLv = '0'] = info;
  const attributes = ComFunConfig.StringToAttributes(wuShengProp);
  const valueOf = (key: string) => attributes[key]?.base ?? 0;
  const level = Math.max(CharData.wushengLv, 1);
  return {
    needPower: Number(needPower),
    progress: CharData.totalwushengPower - Number(needToTalPower),
    isTop: level >= Number(wuShengMaxLv),
    values: { atk: valueOf('atk'), def: valueOf('def'), maxhp: valueOf('maxhp') },
  };
}
