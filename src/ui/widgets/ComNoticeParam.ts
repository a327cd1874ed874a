import { ComPublicData } from '../../core/ComPublicData';

/** A notice that slides in at the top. */
export class ComNoticeParam extends ComPublicData {
  noticeID = 0;
  noticeParam = '';
  aryTextParam: (string | number)[] = [];
}
