// Weekdays are 1 to 7, Monday first; times are minutes after midnight.

/** When the displays of a class open the quiet detection by themselves. */
export interface QuietSchedule {
  enabled: boolean;
  weekdays: number[];
  startMinute: number;
  endMinute: number;
  /** 0 when it was never saved. */
  version: number;
  updatedAt: string | null;
}

export const autoPhotoModes = ['BREAK', 'CLASS', 'CUSTOM'] as const;
export type AutoPhotoMode = (typeof autoPhotoModes)[number];

/** Photos that the displays take by themselves, and their lock by the timetable. */
export interface AutoPhotoSchedule {
  enabled: boolean;
  mode: AutoPhotoMode;
  lockEnabled: boolean;
  entertainmentDomains: string[];
  weekdays: number[];
  startMinute: number;
  endMinute: number;
  /** In each break in BREAK mode, else in a day. */
  minCount: number;
  maxCount: number;
  version: number;
  updatedAt: string | null;
}

/** What is sent: the last save wins. */
export type QuietScheduleDraft = Omit<QuietSchedule, 'version' | 'updatedAt'>;
export type AutoPhotoScheduleDraft = Omit<AutoPhotoSchedule, 'version' | 'updatedAt'>;

// Whoever edits a default works on a copy.

export const DEFAULT_QUIET_SCHEDULE: QuietSchedule = {
  enabled: false,
  weekdays: [1, 2, 3, 4, 5],
  startMinute: 19 * 60,
  endMinute: 21 * 60,
  version: 0,
  updatedAt: null,
};

export const DEFAULT_AUTO_PHOTO_SCHEDULE: AutoPhotoSchedule = {
  enabled: false,
  mode: 'CLASS',
  lockEnabled: false,
  entertainmentDomains: [
    'bilibili.com',
    'iqiyi.com',
    'youku.com',
    'v.qq.com',
    'mgtv.com',
    'tv.sohu.com',
    'douyin.com',
    'kuaishou.com',
    'xiaohongshu.com',
    'huya.com',
    'douyu.com',
    'yy.com',
    'cc.163.com',
    '4399.com',
    '7k7k.com',
  ],
  weekdays: [1, 2, 3, 4, 5],
  startMinute: 8 * 60,
  endMinute: 18 * 60,
  minCount: 1,
  maxCount: 5,
  version: 0,
  updatedAt: null,
};
