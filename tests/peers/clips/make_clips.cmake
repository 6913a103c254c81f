# Makes the clips behind the peers' streams in the current folder:
#   cmake -DCLIP=<live-0 … live-3 | full-hd | titles | fields | clock | refusal | ended> -P make_clips.cmake
# The picture is a range of hills that drifts past a sky. It repeats after 24 seconds, which also
# hold a whole number of audio frames, so that a loop has no seam.

set(loop 24)

function(ffmpeg)
  execute_process(COMMAND ffmpeg -nostdin -v error -y ${ARGN} COMMAND_ERROR_IS_FATAL ANY)
endfunction()

# Sets <result> to the r, g and b options of geq: the formula, in which ZENITH, HAZE and DARK stand
# for one channel of these colours.
function(per_channel result formula zenith haze dark)
  set(options "")
  set(at 0)
  foreach(channel r g b)
    set(filled "${formula}")
    foreach(colour zenith haze dark)
      string(SUBSTRING ${${colour}} ${at} 2 digits)
      string(TOUPPER ${colour} name)
      string(REPLACE ${name} "(0x${digits})" filled "${filled}")
    endforeach()
    list(APPEND options "${channel}='${filled}'")
    math(EXPR at "${at} + 2")
  endforeach()
  list(JOIN options ":" options)
  set(${result} "${options}" PARENT_SCOPE)
endfunction()

# Writes <name>.mkv: one loop of the picture, with a key frame every second.
function(landscape name size rate seed zenith haze dark)
  set(still "color=s=640x360:r=${rate},trim=end_frame=1,format=gbrap")
  set(sun "hypot(X-(170+${seed}*85),Y-112)")
  per_channel(sky "lerp(lerp(ZENITH,HAZE,min(Y/200,1)),250,max(clip(24-${sun},0,1),0.7*exp(-${sun}/60)))"
              ${zenith} ${haze} ${dark})

  # The height below each of four ridges; the nearest that covers a point gives its colour.
  # "*0+" joins steps, since a semicolon would split CMake's text.
  set(ridges "st(0,2*PI*X/W)")
  set(depth 0.2)
  foreach(layer 1 2 3 4)
    set(phase "(${layer}*2.4+${seed})")
    string(APPEND ridges "*0+st(${layer},Y-120-${layer}*43+20*sin(ld(0)+${phase})"
           "+11*sin(3*ld(0)+${phase}*2)+5*sin(8*ld(0)+${phase}*3)+2*sin(19*ld(0)+${phase}*5)"
           "+0.8*sin(47*ld(0)+${phase}))")
    set(depth "lerp(${depth},${layer}*0.25-clip(ld(${layer}),0,70)*0.002,clip(ld(${layer}),0,1))")
  endforeach()
  per_channel(hills "${ridges}*0+lerp(lerp(HAZE,ZENITH,0.25),DARK,${depth})" ${zenith} ${haze} ${dark})
  set(cover "a='${ridges}*0+255*clip(max(ld(1),ld(2)),0,1)'")

  math(EXPR frames "${loop} * ${rate}")
  set(held "loop=-1:1,setpts=N/${rate}/TB")
  file(WRITE ${name}.filter
       "${still},geq=${sky}:a=255,format=yuv420p,${held}[sky];"
       "${still},geq=${hills}:${cover},split[one][two];"
       "[one][two]hstack,format=yuva420p,${held},crop=640:360:n*640/${frames}:0:exact=1[hills];"
       "[sky][hills]overlay,scale=${size}")
  ffmpeg(-filter_complex_script ${name}.filter -frames:v ${frames} -r ${rate} -c:v libx264
         -preset superfast -tune fastdecode -profile:v baseline -crf 21 -g ${rate} -sc_threshold 0
         -threads 2 ${name}.mkv)
  file(REMOVE ${name}.filter)
endfunction()

# Sets <result> to a source of a quiet, swelling chord on a frequency in whole hertz.
function(chord result root rate)
  set(notes "sin(2*PI*${root}*t)+sin(3*PI*${root}*t)*0.6+sin(5*PI*${root}*t)*0.3")
  set(${result} -f lavfi -i "aevalsrc=0.02*(${notes})*(1.1-cos(PI*t/3)):s=${rate}:d=${loop}"
      PARENT_SCOPE)
endfunction()

# The programme table stands only before key frames, where the peers cut the stream into seconds.
function(live name size seed)
  landscape(${name} ${size} 25 ${seed} ${ARGN})
  math(EXPR root "110 + ${seed} * 18")
  chord(sound ${root} 48000)
  ffmpeg(-i ${name}.mkv ${sound} -c:v copy -c:a mp2 -b:a 64k -metadata:s:a language=fre
         -pat_period 1000 -sdt_period 1000 -pes_payload_size 700 ${name}.ts)
  file(REMOVE ${name}.mkv)
endfunction()

# Writes <name>.ts: the first channel in 576 lines of two fields, as most of television was filmed,
# with a text that runs through the picture.
function(fields name)
  set(font ${CMAKE_CURRENT_FUNCTION_LIST_DIR}/../../../assets/fonts/Outfit-Bold.ttf)
  set(text "drawtext=fontfile=${font}:text='TONIGHT  The Pass  ·  TOMORROW  The Harbour'")
  string(APPEND text ":fontsize=44:fontcolor=white:box=1:boxcolor=black@0.6:boxborderw=12:y=h-96"
         ":x=w-(w+tw)*mod(t\\,6)/6")
  ffmpeg(-i live-0.ts -vf "fps=50,scale=720:576,setsar=64/45,${text},tinterlace=interleave_top"
         -c:v libx264 -preset superfast -flags +ilme+ildct -top 1 -g 25 -bf 0 -sc_threshold 0
         -threads 2 -c:a copy -pat_period 1000 -sdt_period 1000 -pes_payload_size 700 ${name}.ts)
endfunction()

# A line every six seconds, shown for five.
function(subtitles name seconds)
  set(text "")
  list(LENGTH ARGN count)
  math(EXPR last "${seconds} / 6 - 1")
  foreach(cue RANGE ${last})
    math(EXPR minute "${cue} / 10")
    math(EXPR start "${cue} % 10 * 6")
    math(EXPR end "${start} + 5")
    math(EXPR at "${cue} % ${count}")
    list(GET ARGN ${at} line)
    string(APPEND text "${cue}\n00:0${minute}:${start},000 --> 00:0${minute}:${end},000\n${line}\n\n")
  endforeach()
  file(WRITE ${name}.srt "${text}")
endfunction()

# Writes <name>.mkv and <name>.mp4, with French and English sound and subtitles.
function(title name seconds seed)
  landscape(${name}-picture 640x360 12 ${seed} ${ARGN})
  subtitles(fre ${seconds} "Le col est derrière cette crête." "Nous y serons avant la nuit ?"
            "Si la brume se lève, oui.")
  subtitles(eng ${seconds} "The pass lies behind that ridge." "Will we be there before dark?"
            "If the fog lifts, yes.")
  chord(french 131 16000)
  chord(english 196 16000)
  ffmpeg(${french} ${english} -map 0 -map 1 -c:a aac -aac_coder fast -b:a 24k sound.mka)
  set(tracks -map 0 -metadata:s:a:0 language=fre -metadata:s:a:1 language=eng
             -metadata:s:s:0 language=fre -metadata:s:s:1 language=eng)
  ffmpeg(-stream_loop -1 -i ${name}-picture.mkv -stream_loop -1 -i sound.mka -i fre.srt -i eng.srt
         ${tracks} -map 1 -map 2 -map 3 -t ${seconds} -c copy -disposition:a:0 default
         -disposition:a:1 0 -default_mode passthrough ${name}.mkv)
  ffmpeg(-i ${name}.mkv ${tracks} -c copy -c:s mov_text -movflags +faststart ${name}.mp4)
  file(REMOVE ${name}-picture.mkv sound.mka fre.srt eng.srt)
endfunction()

if(CLIP STREQUAL "refusal")
  set(font ${CMAKE_CURRENT_LIST_DIR}/../../../assets/fonts/Outfit-Bold.ttf)
  ffmpeg(-f lavfi -i color=c=0x20242c:s=480x270:r=25:d=8 -f lavfi -i anullsrc=r=48000:d=8
         -vf "drawtext=fontfile=${font}:text=Max connections reached:fontcolor=white:fontsize=30:x=(w-tw)/2:y=(h-th)/2"
         -c:v libx264 -preset superfast -g 25 -bf 0 -c:a mp2 -b:a 64k refusal.ts)
elseif(CLIP STREQUAL "ended")
  set(font ${CMAKE_CURRENT_LIST_DIR}/../../../assets/fonts/Outfit-Bold.ttf)
  ffmpeg(-f lavfi -i color=c=0x20242c:s=480x270:r=5:d=90 -f lavfi -i anullsrc=r=48000:d=90
         -vf "drawtext=fontfile=${font}:text=Your subscription has ended:fontcolor=white:fontsize=30:x=(w-tw)/2:y=(h-th)/2"
         -c:v libx264 -preset superfast -g 5 -bf 0 -sc_threshold 0 -c:a mp2 -b:a 32k
         -pat_period 1000 -sdt_period 1000 -pes_payload_size 700 ended.ts)
elseif(CLIP STREQUAL "clock") # an hour, so that it tells the minute too
  set(font ${CMAKE_CURRENT_LIST_DIR}/../../../assets/fonts/Outfit-Bold.ttf)
  ffmpeg(-f lavfi -i color=c=0x20242c:s=320x180:r=5:d=3600
         -f lavfi -i sine=frequency=220:sample_rate=16000:duration=3600
         -vf "drawtext=fontfile=${font}:text='%{pts\\:gmtime\\:0\\:%M %S}':fontcolor=white:fontsize=80:x=(w-tw)/2:y=(h-th)/2"
         -c:v libx264 -preset superfast -g 5 -bf 0 -sc_threshold 0 -c:a mp2 -b:a 24k
         -pat_period 1000 -sdt_period 1000 -pes_payload_size 700 clock.ts)
elseif(CLIP STREQUAL "titles")
  title(film 180 3 2b1b3d f0a06b 140c1c)
  title(episode 24 1 0b1e3f 8fa9e6 070d1f)
elseif(CLIP STREQUAL "fields")
  fields(${CLIP})
elseif(CLIP STREQUAL "full-hd")
  live(${CLIP} 1920x1080 2 2b1b3d f0a06b 140c1c)
else()
  set(colours_0 51355f f5b3a1 1f1428)
  set(colours_1 3a2a4d f2b56b 1a1016)
  set(colours_2 1479b8 bfe9ec 0a2f3a)
  set(colours_3 06262e 6fd6b8 031417)
  string(REPLACE "live-" "" seed ${CLIP})
  live(${CLIP} 640x360 ${seed} ${colours_${seed}})
endif()
