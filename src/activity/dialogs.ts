/*
 * Five windows that inherit their behaviour from `BaseActivity` and differ here only in two
 * constants: the show type and the function id. As these are instance fields, they get their
 * values after the constructor of `BaseActivity` has run, so code in that constructor would still
 * find them undefined.
 */
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ActivityShowType } from './ActivityShowType';
import { BaseActivity } from './BaseActivity';

export class ActivityDialog extends BaseActivity {
  protected readonly m_nActShowType = ActivityShowType.ACTIVITY;
  protected readonly functionId = FunctionManageIdx.ACTIVITY;
}

export class WelfareDialog extends BaseActivity {
  protected readonly m_nActShowType = ActivityShowType.WELFARE;
  protected readonly functionId = FunctionManageIdx.WELFARE;
}

export class ActivityDialog7 extends BaseActivity {
  protected readonly m_nActShowType = ActivityShowType.ACTIVITY7;
  protected readonly functionId = FunctionManageIdx.ACTIVITY7;
}

export class ActivityDialog8 extends BaseActivity {
  protected readonly m_nActShowType = ActivityShowType.ACTIVITY8;
  protected readonly functionId = FunctionManageIdx.ACTIVITY8;
}

export class ActivityDialog9 extends BaseActivity {
  protected readonly m_nActShowType = ActivityShowType.ACTIVITY9;
  protected readonly functionId = FunctionManageIdx.ACTIVITY9;
}
