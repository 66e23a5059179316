export type Point = [x: number, y: number];

/** An image of a receipt without any background. */
export interface PrintedReceipt {
  png: string;
  /** The lower right corner, in millimeters from the center. */
  lowerRight: Point;
}

interface RenderInput {
  shaders: [string, string];
  receipts: PrintedReceipt[];
  size: Point;
  toPhoto: number[];
  blurVector?: Point;
  quality: number;
}

/** Runs in the page. Renders the photo in horizontal strips and returns the JPEG in base64. */
export async function renderWithWebGl({
  shaders,
  receipts,
  size,
  toPhoto,
  blurVector,
  quality,
}: RenderInput): Promise<string> {
  const [width, height] = size;
  const stripHeight = 1000;
  const gl = new OffscreenCanvas(width, stripHeight).getContext('webgl2')!;
  const program = gl.createProgram();
  for (const [index, kind] of [gl.VERTEX_SHADER, gl.FRAGMENT_SHADER].entries()) {
    const shader = gl.createShader(kind)!;
    gl.shaderSource(shader, shaders[index]!);
    gl.compileShader(shader);
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader)!);
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  // biome-ignore lint/correctness/useHookAtTopLevel: this is a WebGL function, not a React hook
  gl.useProgram(program);
  const findUniform = gl.getUniformLocation.bind(gl, program);

  for (const [index, { png, lowerRight }] of receipts.entries()) {
    const file = await fetch(`data:image/png;base64,${png}`);
    gl.activeTexture(gl.TEXTURE0 + index);
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
    const picture = await createImageBitmap(await file.blob());
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
    gl.uniform1i(findUniform(index === 0 ? 'print' : 'otherPrint'), index);
    gl.uniform2fv(findUniform(index === 0 ? 'end' : 'otherEnd'), lowerRight);
  }
  gl.uniformMatrix3fv(findUniform('toPhoto'), false, toPhoto);
  gl.uniform2fv(findUniform('size'), size);
  gl.uniform1f(findUniform('rows'), stripHeight);

  const photo = new OffscreenCanvas(width, height);
  const context = photo.getContext('2d')!;
  for (let top = 0; top < height; top += stripHeight) {
    gl.uniform1f(findUniform('top'), top);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    context.drawImage(gl.canvas, 0, top);
  }
  // Motion blur: draws the photo over itself several times, each time with a larger offset.
  context.globalAlpha = 0.5;
  for (const share of [1 / 7, 2 / 7, 4 / 7]) {
    if (blurVector) context.drawImage(photo, blurVector[0] * share, blurVector[1] * share);
  }
  const file = await photo.convertToBlob({ type: 'image/jpeg', quality });
  const bytes = new Uint8Array(await file.arrayBuffer());
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}
