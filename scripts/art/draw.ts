/**
 * Draws the pictures, films and sounds of the table in pictures.ts into public/static.
 * `npm run art` draws all, `npm run art -- people/ logo.png` those whose path begins so. Films and sounds need ffmpeg.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import sharp from 'sharp'
import { createServer } from 'vite'
import testConfig from '../../playwright.config.ts'
import { pictures, sounds, type Picture, type Sound } from './pictures.ts'

const FRAMES_PER_SECOND = 30

const wanted = process.argv.slice(2)
const isWanted = ({ path }: { path: string }) => !wanted.length || wanted.some(start => path.startsWith(start))

function fileOf(path: string): string {
  const file = join(import.meta.dirname, '../../public/static', path)
  mkdirSync(dirname(file), { recursive: true })
  return file
}

/** `feed` writes what ffmpeg reads. */
async function encode(options: string, file: string, feed?: (write: (chunk: Buffer) => void) => Promise<void>) {
  const ffmpeg = spawn('ffmpeg', ['-v', 'error', '-y', ...options.split(' '), '-bitexact', file], {
    stdio: ['pipe', 'inherit', 'inherit'],
  })
  const ended = once(ffmpeg, 'exit')
  await feed?.(chunk => ffmpeg.stdin.write(chunk))
  ffmpeg.stdin.end()
  const [code] = await ended
  if (code !== 0) throw new Error(`ffmpeg could not make ${file}`)
}

async function savePicture(page: Page, file: string) {
  const shot = sharp(await page.screenshot({ omitBackground: true }))
  await (file.endsWith('.png') ? shot.png({ palette: true, effort: 10 }) : shot).toFile(file)
}

async function saveFilm(page: Page, file: string, seconds: number) {
  const input = `-f image2pipe -framerate ${FRAMES_PER_SECOND} -i -`
  const width = file.endsWith('.webm') ? 360 : 720
  const colours = `-vf scale=${width}:-2:out_color_matrix=bt709 -pix_fmt yuv420p -colorspace bt709 -color_primaries bt709 -color_trc bt709`
  const codec = file.endsWith('.webm')
    ? '-c:v libvpx-vp9 -crf 36 -b:v 0'
    : '-c:v libx264 -preset veryslow -crf 16 -movflags +faststart'
  await encode(`${input} ${colours} ${codec}`, file, async write => {
    for (let frame = 0; frame < seconds * FRAMES_PER_SECOND; frame++) {
      await page.evaluate(
        async time => {
          for (const animation of document.getAnimations()) {
            animation.pause()
            animation.currentTime = time
          }
          await new Promise(requestAnimationFrame)
        },
        (frame * 1000) / FRAMES_PER_SECOND,
      )
      write(await page.screenshot())
    }
  })
}

async function draw(rows: Picture[]) {
  // Apart from the development server, which may be running.
  const server = await createServer({
    cacheDir: 'node_modules/.vite-art',
    server: { hmr: false, watch: null },
    logLevel: 'warn',
  })
  await server.listen()
  const browser = await chromium.launch(testConfig.use!.launchOptions)
  const page = await browser.newPage({ deviceScaleFactor: 3 })
  page.on('pageerror', error => {
    throw error
  })
  for (const { path, size, seconds } of rows) {
    await page.setViewportSize({ width: size[0], height: size[1] })
    await page.goto(`${server.resolvedUrls!.local[0]}scripts/art/sheet.html?${encodeURIComponent(path)}`, {
      waitUntil: 'networkidle',
    })
    await page.locator('#picture > *').first().waitFor()
    await (seconds ? saveFilm(page, fileOf(path), seconds) : savePicture(page, fileOf(path)))
    console.log(path)
  }
  await browser.close()
  await server.close()
}

async function ring({ path, notes }: Sound) {
  const bells = notes.map(([frequency, start]) => {
    const time = `(t-${start})`
    return `gte(t,${start})*min(1,${time}*200)*exp(-5*${time})*(sin(2*PI*${frequency}*${time})+0.25*sin(4*PI*${frequency}*${time}))`
  })
  await encode(`-f lavfi -i aevalsrc=0.2*(${bells.join('+')}):d=1.8 -b:a 64k`.replaceAll(',', '\\,'), fileOf(path))
  console.log(path)
}

const rows = pictures.filter(isWanted)
const tunes = sounds.filter(isWanted)
if (!rows.length && !tunes.length) throw new Error(`pictures.ts has no path that begins with ${wanted.join(' or ')}`)
if (rows.length) await draw(rows)
for (const tune of tunes) await ring(tune)
