import type { ComPublicData } from '../core/ComPublicData';
import { hostPage } from '../core/hostPage';
import { ResConfig } from '../core/ResConfig';
import { LoginLogic } from '../net/LoginLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { frameAddress } from './openAddress';

interface ServicePictures {
  /** Paths of the pictures with a QR code, by range of server ids such as "1-100". */
  qrcode?: Record<string, string>;
  cdn_root?: string;
  ver?: string | number;
}

/** Shows a picture with the contact data of the distribution channel's personal customer service. */
export class CustomerService extends QF_Window<'Corvak/Com_Svip_cv'> {
  constructor() {
    super('Corvak/Com_Svip_cv');
    this.view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.view.getChild('lod_bg').url = ResConfig.getActivityOpenBg('corvka_svip');
    this.view.getChild('lod_img').url =
      frameAddress(serviceAddress(hostPage.vipkefu, Number(LoginLogic.selectServer?.id))) ?? '';
    return true;
  }
}

/**
 * Path of the picture for a server. `pictures` has their paths by range of server ids, such as "1-100". A server outside
 * all ranges uses the last picture.
 */
function picturePath(pictures: Record<string, string>, serverId: number): string {
  const ranges = Object.entries(pictures)
    .map(([range, path]) => ({ limits: range.split('-'), path }))
    .filter(({ limits }) => limits.length === 2);
  const rangeOfServer = ranges.find(
    ({ limits: [first, last] }) => serverId >= Number(first) && serverId <= Number(last),
  );
  const { path } = rangeOfServer ?? ranges.at(-1) ?? { path: '' };
  return path;
}

/** Address of the contact's picture. Empty if the host page does not name one. */
export function serviceAddress(service: ServicePictures | null | undefined, serverId: number): string {
  if (!service?.qrcode || !service.cdn_root || !service.ver) return '';
  // The version in the address makes browsers load a changed picture again.
  return `${service.cdn_root}${picturePath(service.qrcode, serverId)}?${service.ver}`;
}
