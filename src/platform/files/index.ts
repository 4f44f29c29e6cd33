/** Files on the phone: choosing, keeping, fetching and showing them. */
export { saveToAlbum, type AlbumMedia } from './album'
export { downloadFile, fileNameFromUrl, ForeignFileError } from './download'
export { savablePicture, showImages } from './imageViewer'
export { isLocalFile, keepFile, loadableUrl, readLocalFile, removeLocalFiles, type LocalFile } from './local'
export { openInSystemViewer, shareLocalFile } from './open'
export { pickFiles, type PickOptions, type SizeLimit } from './pick'
