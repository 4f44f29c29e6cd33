/**
 * Holds the permissions, camera features and usage texts that the manifest passes on to each phone
 * platform. Permissions are listed by short name and prefixed here, so `CAMERA` becomes
 * `android.permission.CAMERA`. The iOS texts come from one helper, which gives each language the
 * same four keys.
 */
const android = (...names: string[]) => names.map(name => `android.permission.${name}`)

export const ANDROID_PERMISSIONS = android(
  'INTERNET',
  'CHANGE_NETWORK_STATE',
  'MOUNT_UNMOUNT_FILESYSTEMS',
  'VIBRATE',
  'READ_LOGS',
  'ACCESS_WIFI_STATE',
  'ACCESS_NETWORK_STATE',
  'CAMERA',
  'READ_PHONE_STATE',
  'CHANGE_WIFI_STATE',
  'WAKE_LOCK',
  'FLASHLIGHT',
  'WRITE_SETTINGS',
  'RECORD_AUDIO',
  'MODIFY_AUDIO_SETTINGS',
  'READ_MEDIA_IMAGES',
)
export const ANDROID_FEATURES = ['android.hardware.camera.autofocus', 'android.hardware.camera']

export const HARMONY_PERMISSIONS = ['INTERNET', 'CAMERA', 'MICROPHONE', 'KEEP_BACKGROUND_RUNNING'].map(
  name => `ohos.permission.${name}`,
)

/**
 * Without a `camera` text the one for photos serves for the camera too, as in the Chinese sets;
 * English passes its own.
 */
const usageTexts = (microphone: string, photos: string, camera = photos) => ({
  NSMicrophoneUsageDescription: microphone,
  NSPhotoLibraryUsageDescription: photos,
  NSPhotoLibraryAddUsageDescription: photos,
  NSCameraUsageDescription: camera,
})

/**
 * Shared by `default` and `zh`; `default` alone adds the tracking text.
 */
const simplified = usageTexts('AI聊天对话时语音输入', '用于设置个人头像时上传照片、商务模块中上传招商融资资讯所需的图片信息')

/** What an iPhone says when it asks for a permission; a language without a set of its own gets the default. */
export const IOS_USAGE_TEXTS = {
  default: { ...simplified, NSUserTrackingUsageDescription: '用于提供更准确的服务和体验优化' },
  zh: simplified,
  en: usageTexts(
    'Voice input for AI chat conversations',
    'Upload photos for your profile avatar and business investment and financing content',
    'Take photos for your profile avatar and business investment and financing content',
  ),
  'zh-TW': usageTexts('AI聊天對話時語音輸入', '用於設定個人頭像時上傳照片、商務模組中上傳招商融資資訊所需的圖片資訊'),
}
