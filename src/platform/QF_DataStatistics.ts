import { storage } from '../engine/Storage';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { PcPlatformSubtype } from '../core/PcPlatformSubtype';
import { PlatformType } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { LoginLogic } from '../net/LoginLogic';
import { ShellBridge } from './ShellBridge';

type Values = Record<string, unknown>;

/** Functions that the page's analytics library and the mini-game container's analytics object share. */
interface Analytics {
  login(profile: Values): void;
  update(profile: Values): void;
  orderPlaced(orderId: string, amount: number, currency: string): void;
  orderPaid(orderId: string, amount: number, currency: string): void;
  event(name: string, label?: string, values?: unknown): void;
}

interface HeroRecord {
  id: number;
  name: string;
  potential: number | string;
  lv: number;
  skillLv: readonly number[];
  rank: number;
  star: number;
  talentSite: number;
  jobSite: number;
}

interface TroopRecord {
  id: number;
  lv: number;
  star: number;
  patk: number;
  pdef: number;
  pmaxhp: number;
  mcrit: number;
  mhit: number;
  talentSite: Record<string, number>;
}

/**
 * An item or resource that the player has spent or gained. `num` is the count, `after_num` the player's amount
 * afterwards.
 */
export interface CountedItem {
  type: number | string;
  id: number | string;
  name: string;
  num: number;
  after_num: number;
}

export interface DrawRecord {
  turnplate_type: string;
  turnplate_id: string;
  turnplate_times: number;
  turnplate_total_times: number;
  turnplate_result: CountedItem[];
  turnplate_cost: CountedItem[];
}

const CURRENCY = 'CNY';
const HERO = '英雄';
const SHELL_CLASS_ANDROID = 'demo.JSBridge';
const SHELL_CLASS_IOS = 'AppDelegate_base';
const SHELL_CLASS_CORVAK = 'demo.MainActivity';

/**
 * Reports the player's actions to the analytics of the host page or the native app. Does nothing if neither of them has
 * analytics.
 */
export class QF_DataStatistics {
  private readonly bridge: ShellBridge | null;
  /**
   * Object of the app that receives game events on the distribution channel Corvak. On other channels `bridge` receives
   * them.
   */
  private readonly corvakActBridge: ShellBridge | null;

  constructor() {
    const { android, ios } = device();
    this.bridge = android
      ? ShellBridge.create(SHELL_CLASS_ANDROID, false)
      : ios
        ? ShellBridge.create(SHELL_CLASS_IOS, true)
        : null;
    this.corvakActBridge =
      android && String(hostPage.testchannel) === PlatformType.Corvak_Android
        ? ShellBridge.create(SHELL_CLASS_CORVAK, false)
        : null;
  }

  // Reports about login, player name and level

  LoginSuccess(): void {
    const { charName, lv } = ManageBasis.CharData;
    const { page, container } = listeners();
    if (page) {
      const agent = globalThis.navigator?.userAgent ?? '';
      const parts = agent ? agent.split('/') : ['', '', '', ''];
      const [, one = '', two = '', three = '', four = ''] = parts;
      page.login({
        profileId: accountId(),
        profileType: 0,
        name: charName,
        property1: one,
        property2: two,
        property3: three,
        property4: four,
        property5: agent,
      });
      page.event('系统信息', agent, [...parts, agent]);
      page.event(`系统信息:${one}`);
      page.event(`浏览器信息:${two}/${three}/${four}`);
      page.event(`userAgent信息:${agent}`);
    }
    container?.login({ profileId: accountId(), name: charName, profileType: 0 });
    const account = LoginLogic.PlayerLoginInfo?.passport;
    const serverId = storage.getText(`${LoginLogic.GAME_STORAGE_SERVAR_ID}:${account}`);
    const server = LoginLogic.serverList?.find(({ id }) => String(id) === serverId);
    this.callApp('StatAccount', accountId(), lv, server?.name ?? '', charName, -1);
  }

  ChangeName(): void {
    const name = ManageBasis.CharData.charName;
    const { page, container } = listeners();
    (page ?? container)?.update({ name });
    this.callApp('StatAccountName', name);
  }

  ChangeLv(): void {
    this.callApp('StatAccountLevel', ManageBasis.CharData.lv);
  }

  // Reports about payments

  ChargeRequest(
    orderId: string,
    second: unknown,
    amount: number,
    fourth: unknown,
    fifth: unknown,
    currency = CURRENCY,
  ): void {
    const { page, container } = listeners();
    page?.orderPlaced(orderId, amount, CURRENCY);
    container?.orderPlaced(orderId, amount * 100, CURRENCY);
    this.callApp('StatChargeRequest', orderId, second, amount, fourth, fifth, currency);
  }

  ChargeSuccess(
    orderId: string,
    _second: unknown,
    amount: number,
    _fourth: unknown,
    fifth: unknown,
    currency = CURRENCY,
  ): void {
    const { page, container } = listeners();
    page?.orderPaid(orderId, amount, CURRENCY);
    container?.orderPaid(orderId, amount * 100, CURRENCY);
    if (device().ios) this.bridge?.call('StatChargeSuccess', orderId);
    else this.bridge?.call('StatChargeSuccess', orderId, accountId(), amount, currency, fifth);
  }

  // Reports about opened and closed panels

  OpenPanel(panelId: number, className: string): void {
    if (className !== 'ComAnnounce') this.panel('OpenPanel', '打开面板', panelId, className);
  }

  ClosePanel(panelId: number, className: string): void {
    this.panel('ClosePanel', '关闭面板', panelId, className);
  }

  // Reports about game events, which only native apps receive

  HeroUpload(hero: HeroRecord, reason: string): void {
    this.push('hero_train', {
      hero_id: hero.id,
      hero_name: hero.name,
      hero_quality: hero.potential,
      hero_level: hero.lv,
      hero_skill: hero.skillLv.slice(0, 4).join('_'),
      hero_advanced_level: hero.rank,
      hero_star: hero.star,
      hero_talent: hero.talentSite,
      hero_class_level: hero.jobSite,
      hero_change_reason: reason,
    });
  }

  ArmyUpload(troop: TroopRecord, reason: string): void {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troop.id);
    const share = (now: number, before: unknown) => (Number(before) ? Math.floor((now / Number(before)) * 100) : 0);
    this.push('guard_train', {
      guard_id: troop.id,
      guard_name: row?.name ?? '',
      guard_level: troop.lv,
      guard_star: troop.star,
      guard_attribute: [
        share(troop.patk, row?.patk),
        share(troop.pdef, row?.pdef),
        share(troop.pmaxhp, row?.pmaxhp),
        share(troop.mcrit, row?.pcrit),
        share(troop.mhit, row?.phit),
      ].join('_'),
      guard_baptize_level: ManageBasis.classes.CampData.inst.RefreshLv ?? 0,
      guard_addition_level: Object.entries(troop.talentSite)
        .filter(([, value]) => value)
        .sort(([a], [b]) => Number(a) - Number(b))
        .map(([type, value]) => ({ type, star: Math.floor((value % 1000) / 100), level: value % 100 })),
      guard_change_reason: reason,
    });
  }

  HeroAmyGet(unit: { id: number; name?: string; potential?: number | string }, kind: string): void {
    const troop = kind === HERO ? null : TemplateReader.getTemplateById(TemplateReader.ARMY, unit.id);
    this.push('hero_get', {
      hero_type: kind,
      hero_id: unit.id,
      hero_name: troop?.name ?? unit.name,
      hero_quality: troop?.quality ?? unit.potential,
    });
  }

  TaskUpload(type: string, id: number | string, status: string): void {
    this.push('task', { task_type: type, task_id: id, task_status: status });
  }

  ShopUpload(type: string, id: string, cost: CountedItem[], get: CountedItem[]): void {
    this.push('shop', { shop_type: type, shop_id: id, shop_cost: cost, shop_get: get });
  }

  BuySuccessUpload(values: Values): void {
    this.push('buy', values);
  }

  TurnplateUpload(draw: DrawRecord): void {
    const { turnplate_type, turnplate_id, turnplate_times, turnplate_total_times, turnplate_result, turnplate_cost } =
      draw;
    this.push('turnplate', {
      turnplate_type,
      turnplate_id,
      turnplate_times,
      turnplate_total_times,
      turnplate_result,
      turnplate_cost,
    });
  }

  BuildingUpload(key: number | string, level: number): void {
    this.push('building_start', { building_keyid: String(key), building_level: level });
  }

  TechonologyUpload(type: number | string, id: number | string, level: number): void {
    this.push('techonology_start', {
      techonology_type: String(type),
      techonology_id: String(id),
      techonology_level: level,
    });
  }

  LoginUpload(): void {
    this.push('@role_login');
  }

  CreateUpload(): void {
    this.push('role_create', {}, '?', ['role_id', 'zone_id', 'zone_name']);
  }

  HeartbeatUpload(): void {
    this.push('heartbeat', {}, '*', ['def_account_id', 'role_name', 'current_zone_id', 'power', 'power_rank']);
  }

  RoleLevelUpUpload(): void {
    this.push('role_level_up', {}, '*', ['role_level']);
  }

  private panel(name: 'OpenPanel' | 'ClosePanel', title: string, panelId: number, className: string): void {
    const { page, container } = listeners();
    page?.event(`${title}:${className}`, String(panelId));
    container?.event(name, name, { key1: panelId, key2: className });
    this.callApp(`Stat${name}`, panelId, className);
    if (SysGameConfig.GUIDE_ONGOING)
      ManageBasis.PlayerLogic?.sendPlayerLogPanel(`sd-${title} id:${panelId}  名称:${className}`);
  }

  /** Sends a game event to the app's analytics. Keys in `marked` get the prefix `mark`. */
  private push(name: string, values: Values = {}, mark = '', marked: readonly string[] = []): void {
    const target = this.corvakActBridge ?? this.bridge;
    if (!this.bridge || !target) return;
    const record = { ...ManageBasis.SdkProcess.genBaseUploadData(), ...values };
    for (const key of marked) {
      record[mark + key] = record[key];
      delete record[key];
    }
    target.callPlain('PushEvent', name, record);
  }

  /** Calls a function of the native app. On iOS, several values are passed as one list. */
  private callApp(operation: string, ...values: unknown[]): void {
    if (device().ios && values.length > 1) this.bridge?.call(operation, values);
    else this.bridge?.call(operation, ...values);
  }
}

function device(): { android: boolean; ios: boolean } {
  return {
    android: SysGameConfig.EquipmentPlatform === EquipmentPlatformType.android,
    ios: SysGameConfig.EquipmentPlatform === EquipmentPlatformType.ios,
  };
}

function listeners(): { page?: Analytics; container?: Analytics } {
  if (SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC) return {};
  return SysGameConfig.PcPlatform === PcPlatformSubtype.Game
    ? { page: hostPage.pageAnalytics }
    : { container: hostPage.containerAnalytics };
}

function accountId(): string {
  return `${hostPage.testchannel ?? ''}-${ManageBasis.CharData.playerUid}`;
}
